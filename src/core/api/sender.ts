import { findConnectionOwner } from '../connection/connection-owner';
import { getSocket } from '../connection/socket';
import { accountChangedError, unansweredError } from './api-errors';

const LONGEST_WAIT_MS = 12_000;

/**
 * Must be called before every change, over HTTP or the socket, so that no change is sent in another user's name. Until
 * the service has named the owner of the connection, the change fails as if there were no network.
 */
export async function confirmSender(timeoutMs = LONGEST_WAIT_MS): Promise<void> {
  const owner = await findConnectionOwner(timeoutMs);
  if (owner === 'other') throw accountChangedError();
  if (owner === 'unknown') throw unansweredError('ERR_NETWORK');
}

/** Sends an event that needs no answer. Without a confirmed sender or a connection, the event is dropped. */
export function emitAsUser(event: string, payload: object): void {
  const emit = () => {
    const socket = getSocket();
    // A broken socket would keep the event for its next connection, which may belong to another user.
    if (socket.connected) socket.emit(event, payload);
  };
  confirmSender().then(emit, () => null); // The page will change its user, or send the event again.
}
