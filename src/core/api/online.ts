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

function isBrowserOnline(): boolean {
  return navigator.onLine !== false;
}
