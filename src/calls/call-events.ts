/** Sends messages about calls to the service, over the app's only socket. */

import { ApiError } from '../core/api/api-errors';
import { confirmSocketSender } from '../core/api/sender';
import { connectSocket, getSocket } from '../core/connection/socket';
import { waitForSocket } from '../core/connection/wait-for-socket';
import { asRecord, firstOf, toTrimmedString } from '../core/text/values';
import { type CallPayload, mergeCallPayload } from './call-payload';

const ANSWER_LIMIT_MS = 10_000;
export const CALL_IS_OVER = 'Звонок уже завершён.';

export interface CallRequestOptions {
  /** Asked when the connection is ready, which can take long. Otherwise the other phone would ring for nobody. */
  isWanted?: () => boolean;
  /**
   * Whether a failed attempt to connect is no reason to give up: the next one may succeed. If the connection breaks before
   * the answer, the request goes out again.
   */
  outlastsFailures?: boolean;
  /** Called each time the request goes out. If it fails before, the service knows nothing of it. */
  onSend?: () => void;
  /** Gets an answer after the time limit, because the service may have started something that must be cancelled. */
  onLateAnswer?: (answer: CallPayload) => void;
}

/** Sends a request and resolves with its answer as one flat record. Requests of a call go through `RunningCall.ask`. */
export async function callSocketRequest(
  event: string,
  payload: CallPayload,
  options: CallRequestOptions = {},
): Promise<CallPayload> {
  const { isWanted = () => true, outlastsFailures, onSend, onLateAnswer } = options;
  // If the connection breaks while the sender is being confirmed, the next one may belong to another user.
  do {
    await connect(outlastsFailures);
    await confirmSocketSender(ANSWER_LIMIT_MS);
  } while (!getSocket().connected);
  if (!isWanted()) throw new Error(CALL_IS_OVER);
  onSend?.();
  const socket = getSocket();
  return new Promise((resolve, reject) => {
    let isLate = false;
    const stopWaiting = () => {
      clearTimeout(timer);
      socket.off('disconnect', handleLoss);
    };
    const handleLoss = () => {
      stopWaiting();
      if (isWanted()) resolve(callSocketRequest(event, payload, options));
      else reject(new Error(CALL_IS_OVER));
    };
    const timer = setTimeout(() => {
      isLate = true;
      stopWaiting();
      reject(new Error('Сервер звонков не ответил вовремя.'));
    }, ANSWER_LIMIT_MS);
    if (outlastsFailures) socket.on('disconnect', handleLoss);
    // The time limit of the socket library would drop a late answer.
    socket.emit(event, payload, (reply: unknown) => {
      stopWaiting();
      const refusal = readRefusal(reply);
      if (!isLate && refusal) reject(refusal);
      else if (!isLate) resolve(mergeCallPayload(reply));
      else if (!refusal) onLateAnswer?.(mergeCallPayload(reply));
    });
  });
}

/**
 * Sends a message that needs no answer. Without a connection, the message waits for the next one. A socket that was
 * closed on purpose stays closed.
 */
export function emitCallEvent(event: string, payload: CallPayload): void {
  const socket = getSocket();
  if (!socket.connected && socket.isWanted) connectSocket();
  socket.emit(event, payload);
}

async function connect(outlastsFailures?: boolean): Promise<void> {
  try {
    await waitForSocket({ limitMs: ANSWER_LIMIT_MS, outlastsFailures });
  } catch {
    throw new Error('Нет соединения с сервером звонков.');
  }
}

/** The refusal in an answer; its `status` is 0 where the service gave none. */
function readRefusal(reply: unknown): ApiError | null {
  const outer = asRecord(reply);
  const merged = mergeCallPayload(reply);
  if (outer.ok !== false && outer.success !== false && merged.status !== 'error') return null;
  const said = toTrimmedString(merged.message) || toTrimmedString(merged.error);
  const status = Number(firstOf(merged, 'statusCode', 'status'));
  return new ApiError(said || 'Сервер отклонил звонок.', Number.isFinite(status) ? status : 0);
}
