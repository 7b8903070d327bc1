/** The folder names of the packs that the user has installed on this device. */

import { useMemo, useSyncExternalStore } from 'react';
import { emitAppEvent, onAppEvent } from '../core/events';
import { readLocalJson, readLocalValue, storeLocalValue } from '../platform/browser/local-storage';

const INSTALLED_KEY = 'tavochat:loaded-sticker-packs:v2';

export function readInstalledStickerPacks(): Set<string> {
  const stored = readLocalJson(INSTALLED_KEY);
  return new Set(Array.isArray(stored) ? stored.map(String) : []);
}

/** The installed packs for screens. Changes in another tab are included. */
export function useInstalledStickerPacks(): ReadonlySet<string> {
  const stored = useSyncExternalStore(subscribe, () => readLocalValue(INSTALLED_KEY));
  // oxlint-disable-next-line react-hooks/exhaustive-deps -- The hook reads the storage again when this text changes.
  return useMemo(() => readInstalledStickerPacks(), [stored]);
}

/** Installs or removes a pack. Its files stay until the sticker cache is cleared. */
export function setPackInstalled(id: string, isInstalled: boolean): void {
  const installed = readInstalledStickerPacks();
  if (isInstalled) installed.add(id);
  else installed.delete(id);
  storeLocalValue(INSTALLED_KEY, JSON.stringify([...installed]));
  emitAppEvent('tavochat:sticker-packs-change', [...installed]);
}

function subscribe(listener: () => void): () => void {
  const stop = onAppEvent('tavochat:sticker-packs-change', listener);
  window.addEventListener('storage', listener);
  return () => {
    stop();
    window.removeEventListener('storage', listener);
  };
}
