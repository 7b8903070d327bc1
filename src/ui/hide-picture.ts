import type { SyntheticEvent } from 'react';

/** For pictures that only decorate: none is better than a broken one. Their frame hears of it by `onErrorCapture`. */
export function hidePicture({ currentTarget }: SyntheticEvent<HTMLElement>): void {
  currentTarget.hidden = true;
}
