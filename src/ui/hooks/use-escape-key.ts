import { useEffect, useEffectEvent } from 'react';

/**
 * Calls the handler for an Escape that nobody has used yet. The key then counts as used, unless the handler
 * answers false: one press closes one thing.
 *
 * Screens below dialogs and menus ask `hasBackHandler` first, since whatever is open above them takes the key. What is
 * `inner` goes before the screen around it, whichever of them was drawn first.
 */
export function useEscapeKey(
  onEscape: () => boolean | void,
  { enabled = true, capture = false, inner = false } = {},
): void {
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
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
