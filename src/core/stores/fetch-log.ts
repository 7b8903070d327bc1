import { isMessageText, isSecretField, MESSAGE_OMITTED, redactSecrets, redactUrl } from '../text/redact';
import { createSwitchedJournal, type JournalEntry } from './journal';

const TEXT_LIMIT = 4000;

export interface FetchLogEntry extends JournalEntry {
  transport: 'fetch' | 'xhr';
  /** In capitals. "UPLOAD" for entries of the upload transport. */
  method: string;
  url: string;
  /** Null when no reply came. */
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

/** The journal of requests to the service. */
export const useFetchLog = createSwitchedJournal<FetchLogEntry>({
  storageKey: 'chat:fetch-log',
  limit: 500,
  mask: sanitizeFetchLogEntry,
  isFailure: isFailedRequest,
});

/** The entry without secrets, and only with fields that the journal knows. */
function sanitizeFetchLogEntry(entry: FetchLogEntry): FetchLogEntry {
  const { transport, method, url, status, duration, ok, requestBody, responseBody, error, id, ts } = entry;
  return {
    transport,
    method,
    url: sanitizeFetchLogUrl(url),
    status,
    duration,
    ok,
    requestBody: maskBody(requestBody),
    responseBody: maskBody(responseBody, isFailedRequest(entry)),
    error: error && redactSecrets(error, TEXT_LIMIT),
    id,
    ts,
  };
}

function maskBody(body: unknown, isRefusal = false): string | undefined {
  if (body === undefined || body === null || body === '') return undefined;
  return redactSecrets(maskFields(body, isRefusal), TEXT_LIMIT);
}

/**
 * The body as JSON without secrets and without texts of users. A body that is other text stays as it is. In a refusal,
 * "message" holds the error text and not a user's message.
 */
function maskFields(body: unknown, isRefusal: boolean): string {
  const mask = (name: string, value: unknown) => {
    if (isSecretField(name, value)) return '[redacted]';
    return isMessageText(name, value) && !(isRefusal && name === 'message') ? MESSAGE_OMITTED : value;
  };
  try {
    const value: unknown = typeof body === 'string' ? JSON.parse(body) : body;
    return JSON.stringify(value, mask) ?? String(body);
  } catch {
    return typeof body === 'string' ? body : '[unserializable body]';
  }
}
