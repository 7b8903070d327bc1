import { findConnectionOwner, hearAfterReturn, watchDoubts } from '../connection/connection-owner';
import { getSocket } from '../connection/socket';
import { isPageOver } from '../page-end';
import { accountChangedError, unansweredError } from './api-errors';

const LONGEST_WAIT_MS = 12_000;

/**
 * Must be called before every change, over HTTP or the socket, so that no change is sent in another user's name. Until
 * the service has named the owner of the connection, the change fails as if there were no network.
 */
export const confirmSender = (timeoutMs = LONGEST_WAIT_MS): Promise<void> => confirmUser(timeoutMs, 'change');

/** The same for changes over the socket. */
export const confirmSocketSender = (timeoutMs = LONGEST_WAIT_MS): Promise<void> =>
  confirmUser(timeoutMs, 'change over the socket');

/**
 * Must be called before every read, so that nobody sees what belongs to another user. The returned function must be
 * called before the answer is used: meanwhile somebody may have signed in, and the answer could be theirs.
 */
export async function confirmReader(): Promise<() => Promise<void>> {
  const confirmAnswer = await confirmSocketReader();
  return async () => {
    if (await hearAfterReturn()) await confirmUser(LONGEST_WAIT_MS, 'read');
    await confirmAnswer();
  };
}

/** The same for reads over the socket, which keeps its user even if somebody else signs in. */
export async function confirmSocketReader(timeoutMs = LONGEST_WAIT_MS): Promise<() => Promise<void>> {
  await confirmUser(timeoutMs, 'read');
  const isCertain = watchDoubts();
  return async () => {
    if (!isCertain()) await confirmUser(timeoutMs, 'read');
  };
}

async function confirmUser(timeoutMs: number, call: Parameters<typeof findConnectionOwner>[1]): Promise<void> {
  const owner = await findConnectionOwner(timeoutMs, call);
  if (owner === 'other') throw accountChangedError();
  if (owner === 'unknown') throw unansweredError('ERR_NETWORK');
}

/** Sends an event that needs no answer. Without a confirmed sender or a connection, the event is dropped. */
export function emitAsUser(event: string, payload: object): void {
  const emit = () => {
    const socket = getSocket();
    // A broken socket would keep the event for its next connection, which may belong to another user.
    if (socket.connected && !isPageOver()) socket.emit(event, payload);
  };
  confirmSocketSender().then(emit, () => null); // The page will end, or send the event again.
}
