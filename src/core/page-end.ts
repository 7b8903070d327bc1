/**
 * A page belongs to one person for its whole life. When they leave, or somebody else signs in, the page ends and the
 * next one begins. What still runs until then must not happen in the next person's name.
 */

import { create } from 'zustand';

interface PageEnd {
  /** Whether the page hides everything that belongs to its person. */
  isCovered: boolean;
  /** Whether the page has stopped sending and receiving. */
  isOver: boolean;
  /** Set while the next page cannot be loaded. */
  tryAgain: (() => void) | null;
}

export const usePageEnd = create<PageEnd>()(() => ({ isCovered: false, isOver: false, tryAgain: null }));

export const isPageOver = (): boolean => usePageEnd.getState().isOver;

/**
 * Runs a request of this page. After the page has ended, nothing is sent, and nobody hears of an answer or a failure:
 * failures would undo changes and tell the user about them.
 */
export function whilePageLives<T>(send: () => Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    if (isPageOver()) return;
    send().then(
      (answer) => isPageOver() || resolve(answer),
      (error: unknown) => isPageOver() || reject(error),
    );
  });
}
