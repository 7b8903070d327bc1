import { isNativeApp } from './app-kind';
import { createHeldSwitch } from './held-switch';

/**
 * Protects work that a later page could not continue. While the page has a holder, the browser asks before closing it,
 * and a new release of the app waits.
 */
export const holdPage = createHeldSwitch(async (on) => {
  if (isNativeApp()) return;
  if (on) window.addEventListener('beforeunload', ask);
  // If the listener stayed, browsers could not restore the page quickly after "back".
  else window.removeEventListener('beforeunload', ask);
});

const ask = (event: Event) => event.preventDefault();
