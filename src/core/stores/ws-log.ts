import { create } from 'zustand';
import { readLocalValue, storeLocalValue } from '../../platform/local-storage';
import { sanitizeLogPayload, scrubLogText } from '../text/redact';
import { createJournal, type JournalEntry } from './journal';

const ENABLED_KEY = 'chat:ws-log:enabled';

export interface WsLogEntry extends JournalEntry {
  dir: '↑ out' | '↓ in' | '✓ ack' | '✗ err';
  event: string;
  payload: unknown;
}

interface WsLogState {
  /** What went over the socket, newest first. */
  entries: WsLogEntry[];
  /** While off, only failures are kept. */
  enabled: boolean;
  setEnabled: (enabled: boolean) => void;
  push: (entry: Omit<WsLogEntry, 'id' | 'ts'>) => void;
  clear: () => void;
}

const journal = createJournal<WsLogEntry>({
  storageKey: 'chat:ws-log',
  limit: 1000,
  storeAfterMs: 1500,
  mask: (entry) => ({ ...entry, event: scrubLogText(String(entry.event)), payload: maskPayload(entry) }),
});

export const useWsLog = create<WsLogState>()((set, get) => ({
  entries: journal.load(),
  enabled: readLocalValue(ENABLED_KEY) === 'true',

  setEnabled: (enabled) => {
    storeLocalValue(ENABLED_KEY, String(enabled));
    set({ enabled });
  },
  push: (entry) => {
    if (!get().enabled && entry.dir !== '✗ err') return;
    set({ entries: journal.add(get().entries, entry) });
  },
  clear: () => set({ entries: journal.clear() }),
}));

function maskPayload({ dir, payload }: WsLogEntry): unknown {
  const masked = sanitizeLogPayload(payload);
  // In a failure, "message" is what went wrong and no one's message.
  const failure = dir === '✗ err' ? (payload as { message?: unknown } | null)?.message : undefined;
  return typeof failure === 'string' ? { ...(masked as object), message: scrubLogText(failure) } : masked;
}
