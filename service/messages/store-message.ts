import type { Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';
import { rememberContact } from '../people/contacts.ts';

export interface NewMessage extends Partial<Omit<MessageRow, 'id'>> {
  chatId: number;
}

/** Stores a message without events. `createdAt` can be in the past if the messages are stored in order. */
export function storeMessage(service: Service, message: NewMessage): MessageRow {
  const row: MessageRow = {
    body: '',
    attachments: [],
    reactions: {},
    marks: {},
    importantFor: {},
    deletedFor: [],
    ...message,
    id: service.state.nextId('message'),
    createdAt: momentFor(service, message),
  };
  service.chats.addMessage(row);
  if (!row.scheduledAt) noteWriting(service, row);
  return row;
}

/** The first message shows a chat in all lists. Whoever a user writes to themselves becomes their contact. */
function noteWriting(service: Service, { chatId, senderId, automatic }: MessageRow): void {
  const type = service.chats.chat(chatId)?.type;
  if (type !== 'private' && type !== 'secret') return;
  for (const member of service.chats.membersOf(chatId)) {
    delete member.hidden;
    if (senderId && !automatic && member.userId !== senderId) rememberContact(service, senderId, member.userId);
  }
}

/** Returns a time after all messages of the chat. Messages are ordered by time, so each needs its own. */
function momentFor(service: Service, { chatId, parentMessageId, createdAt }: NewMessage): string {
  const list = parentMessageId ? service.chats.comments(parentMessageId) : service.chats.history(chatId);
  const last = list.at(-1);
  const asked = createdAt ? Date.parse(createdAt) : Date.now();
  return new Date(Math.max(asked, last ? Date.parse(last.createdAt) + 1 : 0)).toISOString();
}
