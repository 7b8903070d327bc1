/*
 * Holds the list of uncaught errors for the app, backed by a journal under its own storage key.
 * Each push and clear replaces the store's list with the one the journal returns. Secrets are
 * masked by the function given to the journal.
 */
import { create } from 'zustand';
import { redactSecrets } from '../text/redact';
import { createJournal, forgetWithAccount, type JournalEntry } from './journal';

const TEXT_LIMIT = 2000;

export interface ErrorLogEntry extends JournalEntry {
  message: string;
  stack?: string;
  /** The place of the error: a position in a file, or the event that reported it. */
  source: string;
}

interface ErrorLogState {
  /** Uncaught errors, newest first. */
  entries: ErrorLogEntry[];
  push: (entry: { message?: string; stack?: string; source?: string }) => void;
  clear: () => void;
}

const journal = createJournal<ErrorLogEntry>({
  storageKey: 'chat:error-log',
  limit: 200,
  storeAfterMs: 0,
  // Builds the entry from named fields, so others are dropped. An empty message becomes "Unknown
  // error".
  mask: (entry) => ({
    id: entry.id,
    ts: entry.ts,
    message: redactSecrets(entry.message || 'Unknown error', TEXT_LIMIT),
    stack: entry.stack && redactSecrets(entry.stack, TEXT_LIMIT),
    source: redactSecrets(entry.source || 'unknown', TEXT_LIMIT),
  }),
});

export const useErrorLogStore = create<ErrorLogState>()((set, get) => ({
  entries: journal.load(),
  // Missing texts become empty strings here, which the mask then replaces with its fallbacks.
  push: ({ message = '', stack, source = '' }) =>
    set({ entries: journal.add(get().entries, { message, stack, source }) }),
  clear: () => set({ entries: journal.clear() }),
}));
forgetWithAccount(useErrorLogStore);
