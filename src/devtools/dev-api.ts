/** Calls that only the developer tools make. */

import { ApiError } from '../core/api/api-errors';
import { request } from '../core/api/request';
import { socketApiRequest } from '../core/api/socket-request';
import { getProfileBase } from '../core/connection/bases';
import { getSocket } from '../core/connection/socket';
import { asRecord, recordsOf, toNumber } from '../core/text/values';

const PING_LIMIT_MS = 5000;

/** Marks every chat as read, and resolves with their number. */
export async function markAllChatsRead(): Promise<number> {
  return toNumber(asRecord(await socketApiRequest({ method: 'POST', path: '/dev/read-all' })).chats);
}

/** Sends a push to all devices of the user. The reply holds the result for each device. */
export async function sendTestPush(): Promise<{ isAccepted: boolean; reply: unknown }> {
  const reply = await socketApiRequest({ method: 'POST', path: '/push/test' });
  return { isAccepted: recordsOf(asRecord(reply).results).some(({ ok }) => ok === true), reply };
}

/** How long the service takes to answer over the socket, in milliseconds. Fails without a connection. */
export async function pingService(): Promise<number> {
  const socket = getSocket();
  if (!socket.connected) throw new Error('Нет соединения');
  const startedAt = performance.now();
  const request = { method: 'GET', path: '/users/search?q=__ping__' };
  await socket.timeout(PING_LIMIT_MS).emitWithAck('api:request', request);
  return Math.round(performance.now() - startedAt);
}

/** The full answer of the sign-in service about the user, even when it is a refusal. */
export async function fetchSignInProfile(): Promise<unknown> {
  try {
    return (await request({ base: getProfileBase }, 'GET', '/checkSession?scope=full', { cache: 'no-store' })).data;
  } catch (error) {
    if (error instanceof ApiError && error.response) return error.response.data;
    throw error;
  }
}
