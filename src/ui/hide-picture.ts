import type { SyntheticEvent } from 'react';

/** For pictures that only decorate: none is better than a broken one. */
export function hidePicture({ currentTarget }: SyntheticEvent<HTMLImageElement>): void {
  currentTarget.hidden = true;
}
