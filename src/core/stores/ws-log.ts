import { sanitizeLogPayload, scrubLogText } from '../text/redact';
import { createSwitchedJournal, type JournalEntry } from './journal';

export interface WsLogEntry extends JournalEntry {
  dir: '↑ out' | '↓ in' | '✓ ack' | '✗ err';
  event: string;
  payload: unknown;
}

/** The journal of socket events. */
export const useWsLog = createSwitchedJournal<WsLogEntry>({
  storageKey: 'chat:ws-log',
  limit: 1000,
  mask: (entry) => ({ ...entry, event: scrubLogText(entry.event), payload: maskPayload(entry) }),
  isFailure: ({ dir }) => dir === '✗ err',
});

function maskPayload({ dir, payload }: WsLogEntry): unknown {
  const masked = sanitizeLogPayload(payload);
  // In a failure, "message" holds the error text and not a user's message.
  const failure = dir === '✗ err' ? (payload as { message?: unknown } | null)?.message : undefined;
  return typeof failure === 'string' ? { ...(masked as object), message: scrubLogText(failure) } : masked;
}
