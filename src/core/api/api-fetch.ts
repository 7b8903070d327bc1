import { getApiBase, getDirectChatBase } from '../connection/bases';
import { asRecord } from '../text/values';
import { ApiError, type HttpReply, reportBotRequestError } from './api-errors';
import { applyServerReachable, checkServerReachable, learnFromReply } from './reachability';
import { describeProxyLimit, describeStatus, readPlainText, readRefusalText, unwrapEnvelope } from './reply-body';
import { request, type RequestOptions, type Service } from './request';

const REFUSAL_FIELDS = ['message', 'error', 'detail'];
/** A device that signs in by QR code has no session yet. It calls the API host directly. */
const QR_SIGN_IN_PATHS = new Set(['/auth/qr/start', '/auth/qr/status', '/auth/qr/exchange-code']);

const CHAT_SERVICE: Service = {
  base: (path) => (isQrSignIn(path) ? getDirectChatBase() : getApiBase()),
  timeoutMs: 30_000,
  sessionEnd: 'fetch',
  readBody,
  readResult: (body) => (typeof body === 'string' ? {} : unwrapEnvelope(body)),
  describeRefusal,
  onReply: (reply) => learnFromReply(reply, () => applyServerReachable(true)),
  onFailure: (error, { method, path, options: { timeout } }) => {
    if (error.code === 'ERR_CANCELED') return;
    // A call with its own time limit says nothing about the network.
    if (!error.response && timeout === undefined) void checkServerReachable(true);
    reportBotRequestError(method, path, ownErrorOf(error));
  },
};

export interface ApiFetchOptions extends Omit<RequestOptions, 'params' | 'data' | 'timeout' | 'onUploadProgress'> {
  method?: string;
  body?: string | FormData;
  /** The time limit if it is not 30 s, or null for none. */
  timeoutMs?: number | null;
}

/** Calls the chat API over HTTP. Resolves with the result, or fails with an `ApiError` when the service refuses. */
export async function apiFetch(path: string, options: ApiFetchOptions = {}): Promise<unknown> {
  const { method = 'GET', body, timeoutMs, as = isQrSignIn(path) ? 'nobody' : 'user', ...others } = options;
  try {
    return (await request(CHAT_SERVICE, method, path, { ...others, as, data: body, timeout: timeoutMs })).data;
  } catch (error) {
    throw ownErrorOf(error);
  }
}

const isQrSignIn = (path: string): boolean => QR_SIGN_IN_PATHS.has(path.replace(/\/$/, ''));

/** Without an answer, the caller gets the browser's own error. */
const ownErrorOf = (error: unknown): unknown => (error instanceof ApiError && error.cause) || error;

function readBody(text: string, contentType: string): unknown {
  if (!contentType.includes('application/json')) return text;
  try {
    return JSON.parse(text);
  } catch {
    return {}; // Invalid JSON counts as an empty record.
  }
}

function describeRefusal({ status, data }: HttpReply): string {
  return (
    describeProxyLimit(status, data, '17G') ??
    readRefusalText(data, REFUSAL_FIELDS) ??
    readRefusalText(asRecord(data).data, REFUSAL_FIELDS) ??
    readPlainText(data) ??
    describeStatus(status)
  );
}
