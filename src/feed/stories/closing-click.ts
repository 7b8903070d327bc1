const GUARD_MS = 450;
const NEW_PRESS_EVENTS = ['pointerdown', 'touchstart', 'keydown'];

let lowerGuard: (() => void) | undefined;

/** The tap that closes the viewer ends with a click. The click must not open the chat below. */
export function swallowClosingClick(): void {
  lowerGuard?.();
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    lower();
  };
  const lower = () => {
    clearTimeout(timer);
    window.removeEventListener('click', swallow, true);
    for (const name of NEW_PRESS_EVENTS) window.removeEventListener(name, lower, true);
    lowerGuard = undefined;
  };
  const timer = setTimeout(lower, GUARD_MS);
  window.addEventListener('click', swallow, true);
  for (const name of NEW_PRESS_EVENTS) window.addEventListener(name, lower, true);
  lowerGuard = lower;
}
