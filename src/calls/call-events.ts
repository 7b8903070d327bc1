/** What calls say to the service, over the one socket. */

import { connectSocket, getSocket } from '../core/connection/socket';
import { asRecord, firstOf, toTrimmedString } from '../core/text/values';
import { type CallPayload, mergeCallPayload } from './call-payload';

const ANSWER_LIMIT_MS = 10_000;
const NO_CONNECTION = 'Нет соединения с сервером звонков.';

/** The service has said no; `status` is 0 where it gave none. */
export class CallRefusal extends Error {
  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message);
    this.name = 'CallRefusal';
  }
}

/**
 * Asks the service and resolves with its answer as one flat record. An answer that comes when nobody waits for it any
 * more goes to `onLateAnswer`: what the service has begun by then has to be taken back.
 */
export async function callSocketRequest(
  event: string,
  payload: CallPayload,
  onLateAnswer?: (answer: CallPayload) => void,
): Promise<CallPayload> {
  await waitForCallSocket();
  return new Promise((resolve, reject) => {
    let isLate = false;
    const timer = setTimeout(() => {
      isLate = true;
      reject(new Error('Сервер звонков не ответил вовремя.'));
    }, ANSWER_LIMIT_MS);
    // The socket's own time limit would throw the late answer away.
    getSocket().emit(event, payload, (reply: unknown) => {
      clearTimeout(timer);
      const refusal = readRefusal(reply);
      if (!isLate && refusal) reject(refusal);
      else if (!isLate) resolve(mergeCallPayload(reply));
      else if (!refusal) onLateAnswer?.(mergeCallPayload(reply));
    });
  });
}

/**
 * Tells the service something that needs no answer. What is said while the connection is broken waits for it; one that
 * was closed on purpose stays closed.
 */
export function emitCallEvent(event: string, payload: CallPayload): void {
  const socket = getSocket();
  if (!socket.connected && socket.isWanted) connectSocket();
  socket.emit(event, payload);
}

function waitForCallSocket(timeoutMs = ANSWER_LIMIT_MS): Promise<void> {
  const socket = getSocket();
  if (socket.connected) return Promise.resolve();
  return new Promise((resolve, reject) => {
    const settle = (error?: Error) => {
      clearTimeout(timer);
      socket.off('connect', handleConnect);
      socket.off('connect_error', handleFailure);
      if (error) reject(error);
      else resolve();
    };
    const handleConnect = () => settle();
    const handleFailure = () => settle(new Error(NO_CONNECTION));
    const timer = setTimeout(handleFailure, timeoutMs);
    socket.on('connect', handleConnect);
    socket.on('connect_error', handleFailure);
    connectSocket();
  });
}

function readRefusal(reply: unknown): CallRefusal | null {
  const outer = asRecord(reply);
  const merged = mergeCallPayload(reply);
  if (outer.ok !== false && outer.success !== false && merged.status !== 'error') return null;
  const said = toTrimmedString(merged.message) || toTrimmedString(merged.error);
  const status = Number(firstOf(merged, 'statusCode', 'status'));
  return new CallRefusal(said || 'Сервер отклонил звонок.', Number.isFinite(status) ? status : 0);
}
