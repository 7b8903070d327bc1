import { isSocketConnected } from '../connection/socket';
import { emitAppEvent } from '../events';

let isServiceReached = isBrowserOnline();
let wasOnline = isServiceReached;

/** Whether the app believes that it can reach the service. */
export function isAppOnline(): boolean {
  return isServiceReached && isBrowserOnline();
}

/** Notes the outcome of the last contact with the service. A change of `isAppOnline` is announced to the whole app. */
export function setAppOnline(isReached: boolean): void {
  isServiceReached = isReached;
  const isOnline = isAppOnline();
  if (isOnline === wasOnline) return;
  wasOnline = isOnline;
  emitAppEvent(isOnline ? 'chat-app-online' : 'chat-app-offline');
}

/**
 * Whether there is a network, as far as the device knows. Some browsers take a VPN or a virtual network card for none: a
 * connected socket knows better. Even with a network, the service can be unavailable.
 */
export function isBrowserOnline(): boolean {
  return navigator.onLine !== false || isSocketConnected();
}
