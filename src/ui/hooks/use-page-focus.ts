import { type FocusEvent, type RefObject, useEffect, useState } from 'react';

/**
 * For a page that takes the place of another: the button that led here is gone, so the keyboard goes on from the
 * title. Whoever goes back finds it on that button again, which is drawn anew and known by its words.
 */
export function usePageFocus(page: RefObject<HTMLElement | null>): void {
  // Asked for while rendering, when the button is still there, unless the page had to be loaded first.
  const [openerWords] = useState(() => (isFocusLost() ? lastWords : wordsOf(document.activeElement)));

  useEffect(() => {
    const element = page.current;
    if (!element) return;
    if (isFocusLost()) focusTitle(element);
    const surroundings = ancestorsOf(element);
    return () => {
      const left = surroundings.filter((ancestor) => ancestor.isConnected);
      const [rest] = left;
      if (!rest || !isFocusLost()) return;
      const opener = [...rest.querySelectorAll('button')].find((button) => wordsOf(button) === openerWords);
      if (openerWords && opener) opener.focus();
      else focusTitle(left.find((ancestor) => ancestor.querySelector('h2')) ?? rest);
    };
  }, [page, openerWords]);
}

let lastWords = '';

/** Notes which button of a page has the focus, for the pages that it opens. */
export function noteFocus({ target }: FocusEvent): void {
  lastWords = wordsOf(target);
}

export const isFocusLost = (): boolean => document.activeElement === document.body;

/** The title of a row, whose second line may have changed meanwhile, else everything that a button says. */
function wordsOf(element: Element | null): string {
  if (!(element instanceof HTMLButtonElement)) return '';
  return element.querySelector('b')?.textContent || element.textContent || element.title;
}

/** Reads out what has opened; Tab goes on from there. */
export function focusTitle(page: HTMLElement): void {
  const title = page.querySelector<HTMLElement>('h2, h3') ?? page;
  title.tabIndex = -1;
  title.focus({ preventScroll: true });
}

function ancestorsOf(element: HTMLElement): HTMLElement[] {
  const parent = element.parentElement;
  return parent ? [parent, ...ancestorsOf(parent)] : [];
}
