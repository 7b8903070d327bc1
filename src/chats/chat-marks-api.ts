/** Requests that change a chat only in the user's own list. */

import { chatPath } from '../core/api/paths';
import { socketApiRequest } from '../core/api/socket-request';

export async function markChat(chatId: string, marks: { markUnread: true } | { pinned: boolean }): Promise<void> {
  await socketApiRequest({ method: 'PATCH', path: chatPath(chatId), body: marks });
}

/** `value` is the end of a mute. */
export async function markChats(
  chatIds: readonly string[],
  action: 'mute' | 'unmute' | 'archive' | 'unarchive',
  value?: string,
): Promise<void> {
  await socketApiRequest({
    method: 'POST',
    path: '/chats/bulk',
    body: { chatIds: chatIds.map(Number), action, value },
  });
}
