import type { Service } from '../service.ts';
import type { ChatRow } from '../state/records.ts';
import { createChat, findChatBetween } from './create-chat.ts';

/** The private chat of two users. A new one is hidden from the other user until its first message. */
export function openPrivateChat(service: Service, userId: number, peerId: number): ChatRow {
  const existing = findChatBetween(service, 'private', userId, peerId);
  if (!existing)
    return createChat(service, { type: 'private', members: [{ userId }, { userId: peerId, hidden: true }] });
  delete service.chats.member(existing.id, userId)?.hidden;
  return existing;
}
