/** The stickers that were recently sent from this device, latest first. */

import { useMemo, useSyncExternalStore } from 'react';
import { emitAppEvent, onAppEvent } from '../../core/events';
import { recordsOf, toText } from '../../core/text/values';
import { readLocalJson, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import type { Sticker } from '../sticker-urls';

const RECENT_KEY = 'chat:recent-stickers:v1';
const MAX_RECENT = 48;

export function rememberSticker(sticker: Sticker): void {
  storeLocalValue(RECENT_KEY, JSON.stringify(clean([sticker, ...readRecentStickers()])));
  emitAppEvent('chat:recent-stickers-changed');
}

const readRecentStickers = (): Sticker[] => clean(recordsOf(readLocalJson(RECENT_KEY)).flatMap(readSticker));

export function useRecentStickers(): Sticker[] {
  const stored = useSyncExternalStore(subscribe, () => readLocalValue(RECENT_KEY));
  // oxlint-disable-next-line react-hooks/exhaustive-deps -- The hook reads the storage again when this text changes.
  return useMemo(() => readRecentStickers(), [stored]);
}

/** Removes repeated addresses and the oldest stickers beyond the limit. */
function clean(stickers: readonly Sticker[]): Sticker[] {
  const byUrl = new Map<string, Sticker>();
  for (const sticker of stickers) if (!byUrl.has(sticker.url)) byUrl.set(sticker.url, sticker);
  return [...byUrl.values()].slice(0, MAX_RECENT);
}

/** Reads a stored record. Without an address it is no sticker, but its words may be missing. */
function readSticker({ id, url, packId, name, phrases }: Record<string, unknown>): Sticker[] {
  if (typeof id !== 'string' || typeof url !== 'string' || typeof packId !== 'string') return [];
  const texts = Array.isArray(phrases) ? phrases.filter((phrase) => typeof phrase === 'string') : [];
  return [{ id, url, packId, name: toText(name) ?? '', phrases: texts }];
}

function subscribe(listener: () => void): () => void {
  const stop = onAppEvent('chat:recent-stickers-changed', listener);
  window.addEventListener('storage', listener);
  return () => {
    stop();
    window.removeEventListener('storage', listener);
  };
}
