import { chatPath } from '../../core/api/paths';
import { socketApiRequest } from '../../core/api/socket-request';
import { asRecord } from '../../core/text/values';

/** Sends a silent message about the friend request. Resolves with the id of the message. */
export async function postFriendNotice(chatId: string, userId: string): Promise<unknown> {
  const body = {
    body: '👋 Предлагает добавить вас в друзья',
    clientId: `friendreq:${userId}:${Date.now()}`,
    silent: true,
  };
  const reply = asRecord(await socketApiRequest({ method: 'POST', path: chatPath(chatId, 'messages'), body }));
  return asRecord(reply.message).id ?? reply.id;
}
