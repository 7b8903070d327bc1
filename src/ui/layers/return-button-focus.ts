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
  // A press beside all controls counts too: it focuses nothing, but the user has gone on.
  const handlePress = () => {
    watcher.disconnect();
    const pressed = document.activeElement;
    if (pressed instanceof HTMLButtonElement) watcher.observe(pressed, { attributeFilter: ['disabled'] });
  };
  document.addEventListener('click', handlePress, true);
}
