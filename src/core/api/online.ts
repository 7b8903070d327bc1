import { isSocketConnected } from '../connection/socket';
import { emitAppEvent } from '../events';

let isOnline = isBrowserOnline();

/** Whether the app believes that it can reach the service. */
export function isAppOnline(): boolean {
  return isOnline && isBrowserOnline();
}

/** Notes the outcome of the last contact with the service. A change is announced to the whole app. */
export function setAppOnline(online: boolean): void {
  if (online === isOnline) return;
  isOnline = online;
  emitAppEvent(online ? 'chat-app-online' : 'chat-app-offline');
}

/**
 * Whether there is a network, as far as the device knows. Some browsers take a VPN or a virtual network card for none: a
 * connected socket knows better. Even with a network, the service can be unavailable.
 */
export function isBrowserOnline(): boolean {
  return navigator.onLine !== false || isSocketConnected();
}
