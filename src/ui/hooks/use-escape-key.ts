import { useEffect, useEffectEvent } from 'react';

/**
 * Calls the handler for an Escape that was not handled yet. The key then counts as handled, unless the handler returns
 * false. One press therefore closes only one thing.
 *
 * Screens below dialogs and menus must ask `hasBackHandler` first, because the layers above them close first. An
 * `inner` handler always runs before that of the screen around it.
 */
export function useEscapeKey(
  onEscape: () => boolean | void,
  { enabled = true, capture = false, inner = false } = {},
): void {
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // A key that is held down would close one thing after the other.
    if (event.key !== 'Escape' || event.repeat || event.defaultPrevented || event.isComposing) return;
    if (onEscape() === false) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  });

  useEffect(() => {
    if (!enabled) return;
    const listener = (event: KeyboardEvent) => handleKeyDown(event);
    const target = inner ? document : window;
    target.addEventListener('keydown', listener as EventListener, capture);
    return () => target.removeEventListener('keydown', listener as EventListener, capture);
  }, [enabled, capture, inner]);
}
