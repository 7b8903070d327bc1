/*
 * Removes a message from its chat, or hides it for one user, and sends the events that follow. Who
 * is affected, for whom it was the last message and whose counts or pins change is worked out
 * first, because the stored data no longer tells this afterwards. Then come the deletion event and
 * the refreshed chats.
 */
import type { Service } from '../service.ts';
import type { MessageRow, UserRow } from '../state/records.ts';
import { announceChat, peopleIn } from '../chats/announce.ts';

interface Deletion {
  id: number;
  chatId: number;
  parentMessageId?: number;
  parentCommentCount?: number;
  deletedForMe?: boolean;
}

/** Deletes a message for everybody or for one user, and tells those affected. */
export function deleteMessage(service: Service, message: MessageRow, onlyFor?: UserRow): Deletion {
  const { chats, hub } = service;
  const { id, chatId, parentMessageId } = message;
  const audience = audienceOf(service, message, onlyFor);
  const losing = parentMessageId ? [] : audience.filter((userId) => chats.lastFor(chatId, userId) === message);
  // Leaves out the users in losing, so nobody gets the chat twice.
  const counting = audience.filter((userId) => !losing.includes(userId) && isCounted(service, message, userId));

  if (onlyFor) message.deletedFor.push(onlyFor.id);
  else chats.removeMessage(message);

  // The comments are counted after the removal, so the number is what remains.
  const deletion: Deletion = {
    id,
    chatId,
    parentMessageId,
    ...(parentMessageId && { parentCommentCount: chats.comments(parentMessageId).length }),
    ...(onlyFor && { deletedForMe: true }),
  };
  hub.emitEach(audience, 'message:delete', () => ({ message: deletion }));
  const chat = chats.chat(chatId);
  if (chat) announceChat(service, chat, { userIds: losing }, { supersedesId: id });
  if (chat) announceChat(service, chat, { userIds: counting });
  return deletion;
}

function audienceOf(service: Service, message: MessageRow, onlyFor?: UserRow): number[] {
  if (onlyFor) return [onlyFor.id];
  // A scheduled message is known only to its sender.
  if (message.scheduledAt) return message.senderId ? [message.senderId] : [];
  return peopleIn(service, message.chatId).filter((userId) => !message.deletedFor.includes(userId));
}

/** Whether a message changes a user's chat list although it is not the last one: it may be unread or pinned. */
function isCounted(service: Service, { id, chatId, senderId, parentMessageId }: MessageRow, userId: number): boolean {
  const member = service.chats.member(chatId, userId);
  const pinned = service.chats.chat(chatId)?.pins.includes(id) || member?.pins.includes(id);
  // Without a member row the message is compared with its own id, so it is not unread. With
  // lastReadId 10, message 12 from somebody else is unread.
  const unread = !parentMessageId && senderId !== userId && id > (member?.lastReadId ?? id);
  return pinned === true || unread;
}
