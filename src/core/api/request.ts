/**
 * Sends all HTTP requests to the services. Adds the sender and a time limit, and reads the answer or the error. A
 * `Service` describes the differences: the address, the texts of refusals and their consequences.
 */

import { getAuthToken } from '../account/auth-token';
import { forceLogout } from '../connection/force-logout';
import { isPageOver, whilePageLives } from '../page-end';
import { asRecord } from '../text/values';
import { pause } from '../../platform/browser/pause';
import { ApiError, type HttpReply, isBlockedAccountPayload, unansweredError } from './api-errors';
import { isWebPage } from './reply-body';
import { confirmReader, confirmSender } from './sender';
import { hearServiceTime } from './service-clock';
import { startTimeLimit } from './time-limit';
import { sendWithProgress, type UploadProgress } from './upload-request';

/** A request waits by itself if an overloaded service wants no more than this. */
const LONGEST_HOLD_MS = 3000;
/** Nobody is kept away for longer, whatever the service or a proxy says. */
const LONGEST_REST_MS = 5 * 60_000;

export interface Service {
  base: (path: string) => string;
  /** The time limit of calls without their own. If missing, there is no limit. */
  timeoutMs?: number;
  /** Reads the body of a reply. By default, the body is JSON or plain text. */
  readBody?: (text: string, contentType: string) => unknown;
  /** Converts the body of a successful reply to the result. */
  readResult?: (body: unknown) => unknown;
  /** The text of a refusal for the user. */
  describeRefusal?: (reply: HttpReply) => string | undefined;
  /** Set if 401 and 423 mean that the session has ended. The reason of the sign-out begins with this text. */
  sessionEnd?: string;
  /** Called for each answer, before the caller gets it. */
  onReply?: (reply: HttpReply) => void;
  /** Called for each failure, before the caller gets it. */
  onFailure?: (error: ApiError, call: { method: string; path: string; options: RequestOptions }) => void;
}

export interface RequestOptions {
  /** Query parameters. Null and undefined values are left out. */
  params?: Record<string, string | number | boolean | null | undefined>;
  headers?: Record<string, string>;
  /** Forms and texts are sent unchanged, all other values as JSON. */
  data?: unknown;
  /**
   * The sender: the signed-in user, the owner of the session whoever that is, nobody, or the owner of another token.
   */
  as?: 'user' | 'session' | 'nobody' | { token: string };
  /** Returns false when the user has cancelled the call. */
  isWanted?: () => boolean;
  /** The time limit in milliseconds, or null for none. */
  timeout?: number | null;
  signal?: AbortSignal | null;
  cache?: RequestCache;
  credentials?: RequestCredentials;
  /** Allows a short call to finish after the page has closed. */
  keepalive?: boolean;
  onUploadProgress?: (progress: UploadProgress) => void;
}

/** Sends a request. Fails with an `ApiError`, or with `accountChangedError` if the service sees another user here. */
export const request = (
  service: Service,
  method: string,
  path: string,
  options: RequestOptions = {},
): Promise<HttpReply> => whilePageLives(() => sendRequest(service, method, path, options));

async function sendRequest(
  service: Service,
  method: string,
  path: string,
  options: RequestOptions,
  isRepeated = false,
): Promise<HttpReply> {
  const { as = 'user', isWanted = () => true, timeout = service.timeoutMs } = options;
  const confirm = method === 'GET' ? confirmReader : confirmSender;
  const confirmAnswer = as === 'user' ? await confirm() : undefined;
  const headers = await buildHeaders(options);
  if (!isWanted() || isPageOver()) throw unansweredError('ERR_CANCELED');

  try {
    const reply = await send(service, method, path, { ...options, headers, timeout });
    if (!isRepeated && isShortlyOverloaded(reply)) {
      await pause(reply.retryAfterMs);
      return sendRequest(service, method, path, options, true);
    }
    await confirmAnswer?.();
    service.onReply?.(reply);
    const { status, data } = reply;
    if (isSuccess(status)) return { status, data: service.readResult ? service.readResult(data) : data };
    if (as === 'user' || as === 'session') endRefusedSession(service, reply);
    const code = asRecord(asRecord(data).data).code ?? asRecord(data).code;
    const message = service.describeRefusal?.(reply) ?? 'Сервер отклонил запрос';
    throw new ApiError(message, status, code, { response: reply });
  } catch (error) {
    if (error instanceof ApiError) service.onFailure?.(error, { method, path, options });
    throw error;
  }
}

/** Such a service has not begun with the request, and says when it will. Nobody needs to hear of so short a wait. */
const isShortlyOverloaded = ({ status, retryAfterMs = Infinity }: HttpReply): boolean =>
  status === 429 && retryAfterMs <= LONGEST_HOLD_MS;

function endRefusedSession({ sessionEnd }: Service, { status, data }: HttpReply): void {
  const isRefused = (status === 401 || status === 423) && !isBlockedAccountPayload(data);
  if (sessionEnd && isRefused) void forceLogout(`${sessionEnd}_${status}`);
}

/** The requests of a service by method. Each resolves with the reply, which has the result under `data`. */
export function createClient(service: Service) {
  return {
    get: (path: string, options?: RequestOptions) => request(service, 'GET', path, options),
    post: (path: string, data?: unknown, options?: RequestOptions) =>
      request(service, 'POST', path, { ...options, data }),
    put: (path: string, data?: unknown, options?: RequestOptions) =>
      request(service, 'PUT', path, { ...options, data }),
    patch: (path: string, data?: unknown, options?: RequestOptions) =>
      request(service, 'PATCH', path, { ...options, data }),
    delete: (path: string, options?: RequestOptions) => request(service, 'DELETE', path, options),
  };
}

/** Sends the call and reads the answer, even if it is a refusal. Fails only without an answer. */
async function send(service: Service, method: string, path: string, options: RequestOptions): Promise<HttpReply> {
  const { params = {}, data, signal, cache, keepalive, onUploadProgress } = options;
  // The cookie may belong to another user than the token.
  const { credentials = typeof options.as === 'object' ? 'omit' : 'include' } = options;
  const url = service.base(path) + path + queryOf(path, params);
  const limit = startTimeLimit(signal, options.timeout ?? null);
  const call = { method, headers: new Headers(options.headers), body: encodeBody(data), signal: limit.signal };
  try {
    const reply = onUploadProgress
      ? await sendWithProgress(url, call, onUploadProgress)
      : await fetch(url, { ...call, credentials, cache, keepalive });
    hearServiceTime(reply.headers.get('date'));
    const text = await reply.text();
    // A Wi-Fi's sign-in page says that all went well, but the service has heard nothing.
    if (isWebPage(text) && isSuccess(reply.status)) throw new TypeError('The answer is a web page');
    const readBody = service.readBody ?? parseBody;
    const contentType = reply.headers.get('content-type') ?? '';
    const hasJson = contentType.includes('application/json') && reply.status !== 204;
    // Half a record must not look as if nothing else were stored: the next save would delete the rest.
    const mustBeWhole = hasJson && method === 'GET' && isSuccess(reply.status);
    const body: unknown = mustBeWhole ? JSON.parse(text) : readBody(text, contentType);
    const retryAfterMs = readRetryAfter(reply.headers.get('retry-after'));
    return { status: reply.status, data: body, retryAfterMs };
  } catch (cause) {
    if (signal?.aborted) throw unansweredError('ERR_CANCELED', cause);
    throw unansweredError(limit.signal.aborted ? 'ERR_TIMEOUT' : 'ERR_NETWORK', cause);
  } finally {
    limit.clear();
  }
}

async function buildHeaders({ headers, data, as = 'user' }: RequestOptions): Promise<Record<string, string>> {
  const token = typeof as === 'object' ? as.token : as !== 'nobody' && (await getAuthToken());
  const all = new Headers({ 'Content-Type': 'application/json', ...headers });
  // The browser must set this header, because only the browser knows the boundary between the parts of a form.
  if (data instanceof FormData) all.delete('Content-Type');
  if (token) all.set('Authorization', `Bearer ${token}`);
  return Object.fromEntries(all);
}

function encodeBody(data: unknown): string | FormData | undefined {
  if (data === undefined || typeof data === 'string' || data instanceof FormData) return data;
  return JSON.stringify(data);
}

/** The header has seconds or a date. */
function readRetryAfter(header: string | null): number | undefined {
  if (!header) return undefined;
  const ms = /^\d+$/.test(header) ? Number(header) * 1000 : Date.parse(header) - Date.now();
  return Number.isNaN(ms) ? undefined : Math.min(Math.max(ms, 0), LONGEST_REST_MS);
}

const isSuccess = (status: number): boolean => status >= 200 && status < 300;

function parseBody(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text; // An HTML page or plain text.
  }
}

function queryOf(path: string, params: NonNullable<RequestOptions['params']>): string {
  const given = Object.entries(params).filter(([, value]) => value !== null && value !== undefined);
  if (given.length === 0) return '';
  const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)]));
  return `${path.includes('?') ? '&' : '?'}${query}`;
}
