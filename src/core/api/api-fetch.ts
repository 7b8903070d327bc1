import { getAuthToken } from '../account/auth-token';
import { isOwnConnection } from '../connection/connection-owner';
import { forceLogout } from '../connection/force-logout';
import { asRecord } from '../text/values';
import { accountChangedError, ApiError, isBlockedAccountPayload, reportBotRequestError } from './api-errors';
import { getApiBase, getDirectChatBase } from '../connection/bases';
import { applyServerReachable, checkServerReachable } from './reachability';
import { describeProxyLimit, describeStatus, readPlainText, readRefusalText, unwrapEnvelope } from './reply-body';
import { startTimeLimit } from './time-limit';

const TIME_LIMIT_MS = 30_000;
const REFUSAL_FIELDS = ['message', 'error', 'detail'];
/** A device that signs in by QR code asks the API host itself, without a session; no answer there ends one. */
const QR_SIGN_IN_PATHS = new Set(['/auth/qr/start', '/auth/qr/status', '/auth/qr/exchange-code']);

export interface ApiFetchOptions extends Omit<RequestInit, 'headers' | 'body'> {
  headers?: Record<string, string>;
  body?: string | FormData;
  /** False once the account that the call belongs to is no longer the current one. */
  canSend?: () => boolean;
  /** Another limit than 30 s, or null for none. A call with its own limit says nothing about the network. */
  timeoutMs?: number | null;
}

/** A call to the chat API over HTTP. Resolves with the reply's record; fails with an `ApiError` when refused. */
export async function apiFetch(path: string, options: ApiFetchOptions = {}): Promise<unknown> {
  const { canSend = () => true, timeoutMs, ...request } = options;
  const method = request.method ?? 'GET';
  const isQrSignIn = QR_SIGN_IN_PATHS.has(path.replace(/\/$/, ''));
  const headers = await buildHeaders(request, isQrSignIn);
  const isOurs = method === 'GET' || (await isOwnConnection());
  if (!isOurs || !canSend()) throw accountChangedError();

  const limit = startTimeLimit(request.signal, timeoutMs === undefined ? TIME_LIMIT_MS : timeoutMs);
  let reply: Response;
  let body: unknown;
  try {
    const url = (isQrSignIn ? getDirectChatBase() : getApiBase()) + path;
    reply = await fetch(url, { credentials: 'include', ...request, headers, signal: limit.signal });
    body = await readBody(reply);
  } catch (error) {
    if (!request.signal?.aborted) {
      if (timeoutMs === undefined && canSend()) void checkServerReachable(true);
      reportBotRequestError(method, path, error);
    }
    throw error;
  } finally {
    limit.clear();
  }

  if (!canSend()) throw accountChangedError();
  applyServerReachable(true);
  if (reply.ok) return typeof body === 'string' ? {} : unwrapEnvelope(body);

  const { status } = reply;
  const endsSession = (status === 401 || status === 423) && !isQrSignIn && !isBlockedAccountPayload(body);
  if (endsSession) void forceLogout(`fetch_${status}`);
  const { data, code } = asRecord(body);
  const error = new ApiError(describeRefusal(status, body), status, asRecord(data).code ?? code);
  reportBotRequestError(method, path, error);
  throw error;
}

async function buildHeaders({ body, headers }: ApiFetchOptions, isQrSignIn: boolean): Promise<Record<string, string>> {
  const token = isQrSignIn ? null : await getAuthToken();
  return {
    ...(!(body instanceof FormData) && { 'Content-Type': 'application/json' }),
    ...headers,
    ...(token && { Authorization: `Bearer ${token}` }),
  };
}

/** The reply as a record or list, or as text when it is no JSON. */
async function readBody(reply: Response): Promise<unknown> {
  if (!reply.headers.get('content-type')?.includes('application/json')) return reply.text();
  try {
    return await reply.json();
  } catch (error) {
    if (error instanceof SyntaxError) return {}; // Broken JSON counts as an empty record.
    throw error; // The connection broke off.
  }
}

function describeRefusal(status: number, body: unknown): string {
  return (
    describeProxyLimit(status, body, '17G') ??
    readRefusalText(body, REFUSAL_FIELDS) ??
    readRefusalText(asRecord(body).data, REFUSAL_FIELDS) ??
    readPlainText(body) ??
    describeStatus(status)
  );
}
