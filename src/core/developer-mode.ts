/** The device's switch for developer tools, and the logging that it turns on. */

import { useSyncExternalStore } from 'react';
import { readLocalValue, storeLocalValue } from '../platform/local-storage';
import { emitAppEvent, onAppEvent } from './events';

const DEVELOPER_MODE_KEY = 'chat:development';

declare global {
  /** Turns developer logging on for this page, whatever the switch says. */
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

/** Calls back whenever the switch may have changed, here or in another tab. */
function watchDeveloperMode(onChange: () => void): () => void {
  const stop = onAppEvent('chat-dev-unlocked', onChange);
  window.addEventListener('storage', onChange);
  return () => {
    stop();
    window.removeEventListener('storage', onChange);
  };
}
