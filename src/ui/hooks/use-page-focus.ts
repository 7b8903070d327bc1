import { type FocusEvent, type RefObject, useEffect, useState } from 'react';

/**
 * For a page that replaces another one. The button that opened it is gone, so the focus moves to the title. When the
 * user returns, the button gets the focus back. It was rendered anew, so its text identifies it.
 */
export function usePageFocus(page: RefObject<HTMLElement | null>): void {
  // Read during rendering, while the button still exists. If the page had to load first, the button is already gone.
  const [openerWords] = useState(() => (isFocusLost() ? lastWords : wordsOf(document.activeElement)));

  useEffect(() => {
    const element = page.current;
    if (!element) return;
    if (isFocusLost()) focusTitle(element);
    // What was pressed in order to return here has opened nothing.
    const words = element.contains(returnedTo) ? '' : openerWords;
    const surroundings = ancestorsOf(element);
    return () => {
      const left = surroundings.filter((ancestor) => ancestor.isConnected);
      const [rest] = left;
      if (!rest || !isFocusLost()) return;
      const opener = [...rest.querySelectorAll('button')].find((button) => wordsOf(button) === words);
      returnedTo = words && opener ? opener : null;
      if (returnedTo) returnedTo.focus();
      else focusTitle(left.find((ancestor) => ancestor.querySelector('h2')) ?? rest);
    };
  }, [page, openerWords]);
}

let lastWords = '';
let returnedTo: HTMLElement | null = null;

/** Remembers the focused button of a page, for the pages that it opens. */
export function noteFocus({ target }: FocusEvent): void {
  lastWords = wordsOf(target);
}

/** Marks a control that has the focus only because another one was removed. Whoever knows better may take it. */
export const STAND_IN = 'data-stand-in';

export const isFocusLost = (): boolean => document.activeElement?.matches(`body, [${STAND_IN}]`) === true;

/** The title of a row, because its second line may change. For other buttons, the whole text. */
function wordsOf(element: Element | null): string {
  if (!(element instanceof HTMLButtonElement)) return '';
  return element.querySelector('b')?.textContent || element.textContent || element.title;
}

/** Makes screen readers read the title. Tab continues from there. */
export function focusTitle(page: HTMLElement): void {
  const title = page.querySelector<HTMLElement>('h2, h3') ?? page;
  title.tabIndex = -1;
  title.focus({ preventScroll: true });
}

function ancestorsOf(element: HTMLElement): HTMLElement[] {
  const parent = element.parentElement;
  return parent ? [parent, ...ancestorsOf(parent)] : [];
}
