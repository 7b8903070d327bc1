import type { Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';
import { chatFor } from '../chats/chat-view.ts';
import { messageFor } from './message-view.ts';
import { peopleIn, tell } from '../chats/announce.ts';
import { type NewMessage, storeMessage } from './store-message.ts';

/** Stores a message and sends it to all members of the chat. */
export function publishMessage(service: Service, message: NewMessage): MessageRow {
  const chat = service.chats.chat(message.chatId);
  const lifetime = (chat?.selfDestructSeconds ?? 0) * 1000;
  const row = storeMessage(service, {
    ...message,
    ...(lifetime && { expiresAt: new Date(Date.now() + lifetime).toISOString() }),
  });
  if (!chat) return row;
  if (!row.parentMessageId) takeOutOfArchives(service, row);

  const parentCommentCount = row.parentMessageId && service.chats.comments(row.parentMessageId).length;
  tell(service, peopleIn(service, chat.id), 'message:new', (user) => ({
    message: { ...messageFor(service, user, row), silent: row.silent, parentCommentCount },
    chat: chatFor(service, user, chat, { unreadBefore: row.id }),
  }));
  for (const handle of service.messageHandlers) handle(row);
  return row;
}

/** Moves the chat out of the members' archives, except for those who have muted it or archive it automatically. */
function takeOutOfArchives(service: Service, { chatId, senderId }: MessageRow): void {
  for (const member of service.chats.membersOf(chatId)) {
    if (member.archived && member.userId !== senderId && !member.muted && !member.autoArchive) delete member.archived;
  }
}
