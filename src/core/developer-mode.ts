/** The switch for developer tools on this device, and the logging that it turns on. */

import { useSyncExternalStore } from 'react';
import { readLocalValue, storeLocalValue } from '../platform/browser/local-storage';
import { emitAppEvent, onAppEvent } from './events';

const DEVELOPER_MODE_KEY = 'chat:development';

declare global {
  /** Turns on developer logging for this page, even if the switch is off. */
  var __CHAT_DEBUG: unknown;
}

const readDeveloperMode = (): boolean => readLocalValue(DEVELOPER_MODE_KEY) === '1';

export function switchDeveloperMode(isOn: boolean): void {
  storeLocalValue(DEVELOPER_MODE_KEY, isOn ? '1' : null);
  emitAppEvent('chat-dev-unlocked');
}

export const useDeveloperMode = (): boolean =>
  useSyncExternalStore(watchDeveloperMode, readDeveloperMode, readDeveloperMode);

/** Whether to log for developers. */
export const isDevLog = (): boolean => Boolean(globalThis.__CHAT_DEBUG) || readDeveloperMode();

export const useIsDevLog = (): boolean => useSyncExternalStore(watchDeveloperMode, isDevLog);

/** Calls `onChange` when the switch may have changed, in this tab or another. */
function watchDeveloperMode(onChange: () => void): () => void {
  const stop = onAppEvent('chat-dev-unlocked', onChange);
  window.addEventListener('storage', onChange);
  return () => {
    stop();
    window.removeEventListener('storage', onChange);
  };
}
