import { isSecretName, redactSecrets, redactUrl } from '../text/redact';
import { createSwitchedJournal, type JournalEntry } from './journal';

const TEXT_LIMIT = 4000;

export interface FetchLogEntry extends JournalEntry {
  transport: 'fetch' | 'xhr';
  /** In capitals; "UPLOAD" for what the upload transport tells. */
  method: string;
  url: string;
  /** None when no reply came. */
  status: number | null;
  duration: number | null;
  ok: boolean | null;
  requestBody?: unknown;
  responseBody?: unknown;
  error?: string;
}

export type NewFetchLogEntry = Omit<FetchLogEntry, 'id' | 'ts'>;

export const isFailedRequest = ({ ok, status }: Pick<FetchLogEntry, 'ok' | 'status'>): boolean =>
  ok === false || (status ?? 0) >= 400;

export const sanitizeFetchLogUrl = (url: string): string => redactUrl(url, TEXT_LIMIT);

/** Requests to the service. */
export const useFetchLog = createSwitchedJournal<FetchLogEntry>({
  storageKey: 'chat:fetch-log',
  limit: 500,
  mask: sanitizeFetchLogEntry,
  isFailure: isFailedRequest,
});

/** The entry without secrets, and without fields that the journal does not know. */
export function sanitizeFetchLogEntry(entry: FetchLogEntry): FetchLogEntry {
  const { transport, method, url, status, duration, ok, requestBody, responseBody, error, id, ts } = entry;
  return {
    transport,
    method,
    url: sanitizeFetchLogUrl(url),
    status,
    duration,
    ok,
    requestBody: maskBody(requestBody),
    responseBody: maskBody(responseBody),
    error: error && redactSecrets(error, TEXT_LIMIT),
    id,
    ts,
  };
}

function maskBody(body: unknown): string | undefined {
  if (body === undefined || body === null || body === '') return undefined;
  return redactSecrets(maskSecretFields(body), TEXT_LIMIT);
}

/** The body as JSON with every secret field masked, or as it is when it is a text of another kind. */
function maskSecretFields(body: unknown): string {
  try {
    const value: unknown = typeof body === 'string' ? JSON.parse(body) : body;
    return JSON.stringify(value, (name, content) => (isSecretName(name) ? '[redacted]' : content)) ?? String(body);
  } catch {
    return typeof body === 'string' ? body : '[unserializable body]';
  }
}
