import type { ReactNode } from 'react';

/**
 * Words that may change beside an icon or other parts. They need an element of their own: when a browser translates the page,
 * it replaces texts, and React would go on changing the old ones. Only the single text of an element is always set anew.
 */
export const Words = ({ children }: { children: ReactNode }) =>
  typeof children === 'string' ? <span>{children}</span> : children;
