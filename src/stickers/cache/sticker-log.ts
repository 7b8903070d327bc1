/** A log of the sticker files for the settings page. It lasts as long as the page. */

import { isDevLog } from '../../core/developer-mode';

export interface StickerLogEntry {
  ts: number;
  level: 'info' | 'warn' | 'error';
  msg: string;
}

const MAX_ENTRIES = 400;
const CONSOLE = { info: 'log', warn: 'warn', error: 'error' } as const;

let entries: readonly StickerLogEntry[] = [];
const listeners = new Set<() => void>();

/** Returns the same array until the next entry. */
export const getStickerLogs = (): readonly StickerLogEntry[] => entries;

export function subscribeStickerLogs(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function stickerLog(level: StickerLogEntry['level'], msg: string): void {
  setEntries([...entries, { ts: Date.now(), level, msg }].slice(-MAX_ENTRIES));
  if (isDevLog()) console[CONSOLE[level]](`[Stickers] ${msg}`);
}

export const reasonOf = (error: unknown): string =>
  (error instanceof Error ? error.message : String(error ?? '')) || 'unknown error';

function setEntries(next: readonly StickerLogEntry[]): void {
  entries = next;
  for (const listener of listeners) listener();
}
