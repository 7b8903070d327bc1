import { chatPath } from '../../core/api/paths';
import { socketApiRequest } from '../../core/api/socket-request';
import { asRecord } from '../../core/text/values';

/** Writes to a person, without a sound, that they have been asked; resolves with the message's id. */
export async function postFriendNotice(chatId: string, userId: string): Promise<unknown> {
  const body = {
    body: '👋 Предлагает добавить вас в друзья',
    clientId: `friendreq:${userId}:${Date.now()}`,
    silent: true,
  };
  const reply = asRecord(await socketApiRequest({ method: 'POST', path: chatPath(chatId, 'messages'), body }));
  return asRecord(reply.message).id ?? reply.id;
}
