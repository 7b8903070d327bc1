import { isNativeApp } from './app-kind';
import { createHeldSwitch } from './held-switch';

/**
 * While anybody holds the page, the browser asks before it is closed, and a new release of the app waits: for what is
 * going on and no later page could bring back.
 */
export const holdPage = createHeldSwitch(async (on) => {
  if (isNativeApp()) return;
  if (on) window.addEventListener('beforeunload', ask);
  // A listener that stays would keep browsers from going back to the page at once.
  else window.removeEventListener('beforeunload', ask);
});

const ask = (event: Event) => event.preventDefault();
