import { type RefObject, useLayoutEffect } from 'react';
import { lastButton, nameHeir, titleAround, titleOf } from '../focus/lost-focus';

/** The page that was shown last, and the name of the button that has opened it. */
let newest: { element?: HTMLElement; opener: string } = { opener: '' };

/**
 * For a page that replaces another one. The button that opened it is gone, so the focus moves to the title. When the
 * user returns, the button gets the focus back. It was rendered anew, so its name identifies it.
 */
export function usePageFocus(page: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = page.current;
    if (!element) return;
    const shown = { element, opener: nameOf(lastButton()) };
    newest = shown;
    nameHeir(() => titleOf(element));
    const place = new Range();
    place.selectNode(element);

    const findOpener = () => {
      const buttons = (place.startContainer as Element).querySelectorAll('button');
      const opener = shown.opener && [...buttons].find((button) => nameOf(button) === shown.opener);
      if (!opener) return newest === shown ? titleAround(place.startContainer) : null;
      // What was pressed in order to return to a page has not opened it.
      if (newest.element?.contains(opener)) newest.opener = '';
      opener.scrollIntoView({ block: 'nearest' });
      return opener;
    };
    return () => nameHeir(findOpener);
  }, [page]);
}

/** For rows, only the title, because their second line may change. A row whose title may change has a `name`. */
const nameOf = (button: HTMLButtonElement | null): string =>
  button?.name || button?.querySelector('b')?.textContent || button?.textContent || button?.title || '';
