import { findConnectionOwner } from '../connection/connection-owner';
import { getSocket } from '../connection/socket';
import { accountChangedError, unansweredError } from './api-errors';

const LONGEST_WAIT_MS = 12_000;

/**
 * Every change asks here before it goes out, over HTTP or over the socket, so that nobody writes in another person's
 * name. While the service has not said whose connection it is, the change fails as it does without a network.
 */
export async function confirmSender(timeoutMs = LONGEST_WAIT_MS): Promise<void> {
  const owner = await findConnectionOwner(timeoutMs);
  if (owner === 'other') throw accountChangedError();
  if (owner === 'unknown') throw unansweredError('ERR_NETWORK');
}

/** Tells the service something that needs no answer, over the socket: in the user's name or not at all. */
export function emitAsUser(event: string, payload: object): void {
  const emit = () => getSocket().emit(event, payload);
  confirmSender().then(emit, () => null); // Soon the page belongs to another person, or says it again.
}
