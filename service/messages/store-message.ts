import type { Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';
import { rememberContact } from '../people/contacts.ts';

export interface NewMessage extends Partial<Omit<MessageRow, 'id'>> {
  chatId: number;
}

/** Stores a message and tells nobody. A `createdAt` in the past is fine as long as a chat is filled in order. */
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

/** A chat stands in everybody's list from its first message on, and whom one writes to becomes a contact. */
function noteWriting(service: Service, { chatId, senderId }: MessageRow): void {
  const type = service.chats.chat(chatId)?.type;
  if (type !== 'private' && type !== 'secret') return;
  for (const member of service.chats.membersOf(chatId)) {
    delete member.hidden;
    if (senderId && member.userId !== senderId) rememberContact(service, senderId, member.userId);
  }
}

/** Later than everything in the chat: its messages are ordered by time, and no two share one. */
function momentFor(service: Service, { chatId, parentMessageId, createdAt }: NewMessage): string {
  const list = parentMessageId ? service.chats.comments(parentMessageId) : service.chats.history(chatId);
  const last = list.at(-1);
  const asked = createdAt ? Date.parse(createdAt) : Date.now();
  return new Date(Math.max(asked, last ? Date.parse(last.createdAt) + 1 : 0)).toISOString();
}
