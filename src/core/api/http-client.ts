/** HTTP with time limits, cancellation, upload progress, and errors that keep the reply. */

import { getAuthToken } from '../account/auth-token';
import { startTimeLimit } from './time-limit';
import { sendWithProgress, type UploadProgress } from './upload-request';

interface HttpConfig {
  /** Query parameters; null and undefined ones are left out. */
  params?: Record<string, string | number | boolean | null | undefined>;
  headers?: Record<string, string>;
  /** A body for methods that rarely have one. */
  data?: unknown;
  /** Longest wait in milliseconds; without it the call may take any time. */
  timeout?: number;
  signal?: AbortSignal;
  /** Lets a short call outlive the page. */
  keepalive?: boolean;
  onUploadProgress?: (progress: UploadProgress) => void;
}

export interface HttpReply {
  status: number;
  /** The parsed body, or its text when it is no JSON. */
  data: unknown;
}

export interface HttpClient {
  request: (method: string, path: string, config?: HttpConfig) => Promise<HttpReply>;
  get: (path: string, config?: HttpConfig) => Promise<HttpReply>;
  post: (path: string, body?: unknown, config?: HttpConfig) => Promise<HttpReply>;
  put: (path: string, body?: unknown, config?: HttpConfig) => Promise<HttpReply>;
  patch: (path: string, body?: unknown, config?: HttpConfig) => Promise<HttpReply>;
  delete: (path: string, config?: HttpConfig) => Promise<HttpReply>;
}

const FAILURES = {
  ERR_NETWORK: 'Ошибка сети',
  ERR_TIMEOUT: 'Сервер не ответил вовремя',
  ERR_CANCELED: 'Запрос отменён',
  ERR_STATUS: 'Сервер отклонил запрос',
};

/** A failed call: `response` is what the service answered, if it did. */
export class HttpError extends Error {
  readonly code: keyof typeof FAILURES;
  readonly method: string;
  readonly path: string;
  readonly response: HttpReply | undefined;

  constructor(
    code: keyof typeof FAILURES,
    { method, path }: { method: string; path: string },
    response?: HttpReply,
    cause?: unknown,
  ) {
    super(FAILURES[code], { cause });
    this.name = code === 'ERR_CANCELED' ? 'AbortError' : 'HttpError';
    this.code = code;
    this.method = method;
    this.path = path;
    this.response = response;
  }

  get status(): number | undefined {
    return this.response?.status;
  }
}

export interface HttpRules {
  base: () => string;
  /** Makes the result of a successful reply's body. */
  readResult: (body: unknown) => unknown;
  /** Sees every failure before the caller does, and may give it another message. */
  onError?: (error: HttpError) => void;
}

export function createHttpClient({ base, readResult, onError }: HttpRules): HttpClient {
  const request: HttpClient['request'] = async (method, path, config = {}) => {
    try {
      const { status, data } = await sendRequest(base(), method, path, config);
      return { status, data: readResult(data) };
    } catch (error) {
      if (error instanceof HttpError) onError?.(error);
      throw error;
    }
  };
  return {
    request,
    get: (path, config) => request('GET', path, config),
    post: (path, data, config) => request('POST', path, { ...config, data }),
    put: (path, data, config) => request('PUT', path, { ...config, data }),
    patch: (path, data, config) => request('PATCH', path, { ...config, data }),
    delete: (path, config) => request('DELETE', path, config),
  };
}

async function sendRequest(base: string, method: string, path: string, config: HttpConfig): Promise<HttpReply> {
  const { params = {}, data, timeout, signal, keepalive, onUploadProgress } = config;
  const token = await getAuthToken();
  const limit = startTimeLimit(signal, timeout ?? null);
  const request = { method, headers: buildHeaders(config, token), body: encodeBody(data), signal: limit.signal };
  const url = base + path + queryOf(path, params);
  let reply: HttpReply;
  try {
    const response = onUploadProgress
      ? await sendWithProgress(url, request, onUploadProgress)
      : await fetch(url, { ...request, keepalive, credentials: 'include' });
    reply = { status: response.status, data: parseBody(await response.text()) };
  } catch (cause) {
    throw new HttpError(codeOf(signal, limit.signal), { method, path }, undefined, cause);
  } finally {
    limit.clear();
  }
  if (reply.status >= 200 && reply.status < 300) return reply;
  throw new HttpError('ERR_STATUS', { method, path }, reply);
}

function codeOf(caller: AbortSignal | undefined, limit: AbortSignal): HttpError['code'] {
  if (caller?.aborted) return 'ERR_CANCELED';
  return limit.aborted ? 'ERR_TIMEOUT' : 'ERR_NETWORK';
}

function buildHeaders({ headers, data }: HttpConfig, token: string | null): Headers {
  const all = new Headers({ 'Content-Type': 'application/json', ...headers });
  // Only the browser knows the boundary between the parts of a form.
  if (data instanceof FormData) all.delete('Content-Type');
  if (token && !all.has('Authorization')) all.set('Authorization', `Bearer ${token}`);
  return all;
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

function queryOf(path: string, params: NonNullable<HttpConfig['params']>): string {
  const given = Object.entries(params).filter(([, value]) => value !== null && value !== undefined);
  if (given.length === 0) return '';
  const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)]));
  return `${path.includes('?') ? '&' : '?'}${query}`;
}
