import type { Connection } from '../connection/connection';
import { connectSocket, getSocket, isSocketConnected } from '../connection/socket';
import { waitForSocket } from '../connection/wait-for-socket';
import { isPageOver, whilePageLives } from '../page-end';
import { isPassingStatus } from '../passing-status';
import { useWsLog } from '../stores/ws-log';
import { asRecord } from '../text/values';
import { ApiError, reportBotRequestError, unansweredError } from './api-errors';
import { apiFetch } from './api-fetch';
import { confirmSocketReader, confirmSocketSender } from './sender';

export interface SocketRequestOptions {
  method?: string;
  /** The path in the chat API, with its query. */
  path: string;
  body?: Record<string, unknown>;
  /** The time limit for the answer. */
  timeoutMs?: number;
  /** The time limit for connecting. With 0, the request uses HTTP at once unless the socket is connected. */
  connectionWaitMs?: number;
  fallbackToHttp?: boolean;
  /** Repeats a lost request over HTTP. Only for requests that may run twice. */
  fallbackOnSocketFailure?: boolean;
  /** Returns false when the user has cancelled the request. */
  isWanted?: () => boolean;
}

/** Calls the chat API over the socket, or over HTTP if the socket cannot be used. */
export async function socketApiRequest(options: SocketRequestOptions): Promise<unknown> {
  const request = withDefaults(options);
  try {
    return await whilePageLives(() => sendRequest(request));
  } catch (error) {
    reportBotRequestError(request.method, request.path, error, request.body);
    throw error;
  }
}

type Request = Required<SocketRequestOptions>;

const withDefaults = ({
  method = 'GET',
  path,
  body = {},
  timeoutMs = 12_000,
  connectionWaitMs = 2500,
  fallbackToHttp = true,
  fallbackOnSocketFailure = false,
  isWanted = () => true,
}: SocketRequestOptions): Request => ({
  method,
  path,
  body,
  timeoutMs,
  connectionWaitMs,
  fallbackToHttp,
  fallbackOnSocketFailure,
  isWanted,
});

async function sendRequest(request: Request): Promise<unknown> {
  const { method, path, fallbackToHttp, connectionWaitMs, timeoutMs, isWanted } = request;
  const confirm = method === 'GET' ? confirmSocketReader : confirmSocketSender;
  await confirm(timeoutMs);
  if (!isWanted()) throw unansweredError('ERR_CANCELED');
  if (fallbackToHttp && connectionWaitMs === 0 && !isSocketConnected()) {
    connectSocket();
    return sendOverHttp(request);
  }

  const socket = getSocket();
  try {
    await waitForSocket({ limitMs: Math.min(timeoutMs, connectionWaitMs) });
  } catch (error) {
    if (fallbackToHttp) return sendOverHttp(request);
    throw error;
  }
  // Another user may have signed in before this connection was made.
  const confirmAnswer = await confirm(timeoutMs);
  if (!isWanted() || isPageOver()) throw unansweredError('ERR_CANCELED');
  // A broken socket would keep the request for its next connection, which may belong to another user.
  if (fallbackToHttp && !socket.connected) return sendOverHttp(request);

  const answer = await sendOverSocket(socket, request);
  if (answer === null) {
    if (fallbackToHttp && request.fallbackOnSocketFailure) return sendOverHttp(request);
    throw new Error(`Socket ${socket.connected ? 'API timeout' : 'disconnected'}: ${method} ${path}`);
  }
  await confirmAnswer?.();
  return readAnswer(answer, request);
}

/** Resolves with the answer, or with null if the time ran out or the connection broke. */
async function sendOverSocket(socket: Connection, { method, path, body, timeoutMs }: Request) {
  try {
    return asRecord(await socket.timeout(timeoutMs).emitWithAck('api:request', { method, path, body }));
  } catch {
    return null;
  }
}

function readAnswer(answer: Record<string, unknown>, request: Request): unknown {
  const { method, path, fallbackToHttp, fallbackOnSocketFailure } = request;
  const event = `api:request → ${method} ${path}`;
  const { data, code } = answer;
  // Whoever reads would take a missing answer for "nothing there".
  const isMissing = method === 'GET' && data === undefined;
  if (answer.ok === true && !isMissing) {
    useWsLog.getState().push({ dir: '✓ ack', event, payload: data });
    return data;
  }

  const status = Number(answer.status) || 0;
  const message = typeof answer.message === 'string' ? answer.message : '';
  useWsLog.getState().push({ dir: '✗ err', event, payload: { status: answer.status, message: answer.message } });
  const isRouteMissing =
    status === 404 && (code === 'CHAT_API_ROUTE_NOT_FOUND' || /^socket api route not found:/i.test(message));
  const mayRetry = isRouteMissing || (fallbackOnSocketFailure && mayPassOverHttp(status));
  if (fallbackToHttp && mayRetry) return sendOverHttp(request);
  throw new ApiError(message || `Socket API failed: ${method} ${path}`, status, code);
}

/** The socket may still have an older session than HTTP, so another session can be accepted. 0 is a missing status. */
const mayPassOverHttp = (status: number) => [0, 401, 403].includes(status) || isPassingStatus(status);

function sendOverHttp({ method, path, body, isWanted }: Request): Promise<unknown> {
  return apiFetch(path, { method, isWanted, ...(method !== 'GET' && { body: JSON.stringify(body) }) });
}
