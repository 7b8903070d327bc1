import { isFocusLost } from '../hooks/use-page-focus';

/**
 * A button that is disabled while its change is being saved loses the focus. This returns the focus afterwards, unless the
 * user has gone on to something else.
 */
export function returnButtonFocus(): void {
  const watcher = new MutationObserver(([change]) => {
    const button = change?.target as HTMLButtonElement;
    if (!button.disabled && isFocusLost()) button.focus({ preventScroll: true });
  });
  document.addEventListener('focusin', ({ target }) => {
    watcher.disconnect();
    if (target instanceof HTMLButtonElement) watcher.observe(target, { attributeFilter: ['disabled'] });
  });
}
