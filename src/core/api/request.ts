/**
 * The one road to the services over HTTP. Here a call gets its sender, its time limit and its answer, or its error. A
 * `Service` tells what differs: where it lives, how it words refusals, and what follows from them.
 */

import { getAuthToken } from '../account/auth-token';
import { forceLogout } from '../connection/force-logout';
import { asRecord } from '../text/values';
import { accountChangedError, ApiError, type HttpReply, isBlockedAccountPayload, unansweredError } from './api-errors';
import { confirmSender } from './sender';
import { startTimeLimit } from './time-limit';
import { sendWithProgress, type UploadProgress } from './upload-request';

export interface Service {
  base: (path: string) => string;
  /** Longest wait for calls that set none of their own; without it they may take any time. */
  timeoutMs?: number;
  /** Reads the body of a reply; by default JSON, or else the text. */
  readBody?: (text: string, contentType: string) => unknown;
  /** Makes the result of a successful reply's body. */
  readResult?: (body: unknown) => unknown;
  /** The words of a refusal, for the user. */
  describeRefusal?: (reply: HttpReply) => string | undefined;
  /** Where 401 and 423 mean that the session is over: how the reason of its end begins. */
  sessionEnd?: string;
  /** Sees each answer before its caller does. */
  onReply?: () => void;
  /** Sees each failure before its caller does. */
  onFailure?: (error: ApiError, call: { method: string; path: string; options: RequestOptions }) => void;
}

export interface RequestOptions {
  /** Query parameters; null and undefined ones are left out. */
  params?: Record<string, string | number | boolean | null | undefined>;
  headers?: Record<string, string>;
  /** A form or a text goes out as it is, anything else as JSON. */
  data?: unknown;
  /** Who asks: the signed-in user, nobody, or the owner of another token. */
  as?: 'user' | 'nobody' | { token: string };
  /** False once the account that the call belongs to is no longer the current one. */
  canSend?: () => boolean;
  /** Longest wait in milliseconds, or null for none. */
  timeout?: number | null;
  signal?: AbortSignal | null;
  cache?: RequestCache;
  credentials?: RequestCredentials;
  /** Lets a short call outlive the page. */
  keepalive?: boolean;
  onUploadProgress?: (progress: UploadProgress) => void;
}

/** Asks a service. Fails with an `ApiError`, or with `accountChangedError` once the call's account has changed. */
export async function request(
  service: Service,
  method: string,
  path: string,
  options: RequestOptions = {},
): Promise<HttpReply> {
  const { as = 'user', canSend = () => true, timeout = service.timeoutMs } = options;
  if (as === 'user' && method !== 'GET') await confirmSender();
  const headers = await buildHeaders(options);
  if (!canSend()) throw accountChangedError();

  try {
    const reply = await send(service, method, path, { ...options, headers, timeout });
    if (!canSend()) throw accountChangedError();
    service.onReply?.();
    const { status, data } = reply;
    if (status >= 200 && status < 300) return { status, data: service.readResult ? service.readResult(data) : data };
    if (as === 'user') endRefusedSession(service, reply);
    const code = asRecord(asRecord(data).data).code ?? asRecord(data).code;
    const message = service.describeRefusal?.(reply) ?? 'Сервер отклонил запрос';
    throw new ApiError(message, status, code, { response: reply });
  } catch (error) {
    if (error instanceof ApiError) service.onFailure?.(error, { method, path, options });
    throw error;
  }
}

function endRefusedSession({ sessionEnd }: Service, { status, data }: HttpReply): void {
  const isRefused = (status === 401 || status === 423) && !isBlockedAccountPayload(data);
  if (sessionEnd && isRefused) void forceLogout(`${sessionEnd}_${status}`);
}

/** The calls of a service by their methods. Each resolves with the reply, its result under `data`. */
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

/** Sends the call and reads its answer, whatever that says; fails when none comes. */
async function send(service: Service, method: string, path: string, options: RequestOptions): Promise<HttpReply> {
  const { params = {}, data, signal, cache, keepalive, onUploadProgress } = options;
  // The cookie would speak for another person than the token.
  const { credentials = typeof options.as === 'object' ? 'omit' : 'include' } = options;
  const url = service.base(path) + path + queryOf(path, params);
  const limit = startTimeLimit(signal, options.timeout ?? null);
  const call = { method, headers: new Headers(options.headers), body: encodeBody(data), signal: limit.signal };
  try {
    const reply = onUploadProgress
      ? await sendWithProgress(url, call, onUploadProgress)
      : await fetch(url, { ...call, credentials, cache, keepalive });
    const text = await reply.text();
    const readBody = service.readBody ?? parseBody;
    return { status: reply.status, data: readBody(text, reply.headers.get('content-type') ?? '') };
  } catch (cause) {
    if (signal?.aborted) throw unansweredError('ERR_CANCELED', cause);
    throw unansweredError(limit.signal.aborted ? 'ERR_TIMEOUT' : 'ERR_NETWORK', cause);
  } finally {
    limit.clear();
  }
}

async function buildHeaders({ headers, data, as = 'user' }: RequestOptions): Promise<Record<string, string>> {
  const token = as === 'user' ? await getAuthToken() : as !== 'nobody' && as.token;
  const all = new Headers({ 'Content-Type': 'application/json', ...headers });
  // Only the browser knows the boundary between the parts of a form.
  if (data instanceof FormData) all.delete('Content-Type');
  if (token) all.set('Authorization', `Bearer ${token}`);
  return Object.fromEntries(all);
}

function encodeBody(data: unknown): string | FormData | undefined {
  if (data === undefined || typeof data === 'string' || data instanceof FormData) return data;
  return JSON.stringify(data);
}

function parseBody(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text; // A page or a plain text.
  }
}

function queryOf(path: string, params: NonNullable<RequestOptions['params']>): string {
  const given = Object.entries(params).filter(([, value]) => value !== null && value !== undefined);
  if (given.length === 0) return '';
  const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)]));
  return `${path.includes('?') ? '&' : '?'}${query}`;
}
