import type { Service } from '../service.ts';
import type { MemberRow, MessageRow } from '../state/records.ts';
import { firstFrom } from '../state/chat-store.ts';

/** How many changes of a read mark are stored. They tell when a message was read. */
const KEPT_READS = 500;

interface ReadOptions {
  /** Whether the change is hidden from the other members. */
  silent?: boolean;
  at?: string;
}

/** Moves a user's read mark forward to a message, by default to the newest one. It never moves back. */
export function markRead(service: Service, member: MemberRow, messageId = 0, { silent, at }: ReadOptions = {}): void {
  const newest = service.chats.history(member.chatId).at(-1)?.id ?? 0;
  const upTo = messageId ? Math.min(messageId, newest) : newest;
  member.lastReadId = Math.max(member.lastReadId, upTo);
  if (upTo >= newest) delete member.markedUnread;
  if (silent || upTo <= member.shownReadId) return;
  member.shownReadId = upTo;
  member.reads = [...(member.reads ?? []), [upTo, at ?? new Date().toISOString()] as [number, string]].slice(
    -KEPT_READS,
  );
}

/** The number of unread messages from others. With `before`, only messages before that one count. */
export function unreadCount(service: Service, member: MemberRow, before = Number.MAX_SAFE_INTEGER): number {
  const history = service.chats.history(member.chatId);
  let count = 0;
  for (let index = firstFrom(history, member.lastReadId + 1); index < history.length; index += 1) {
    const message = history[index];
    if (!message || message.id >= before) break;
    if (message.senderId !== member.userId && !message.deletedFor.includes(member.userId)) count += 1;
  }
  return count;
}

/** When the user has read a message, if the others may know this. */
export function readTime(member: MemberRow, message: MessageRow): string | undefined {
  return member.reads?.find(([upTo]) => upTo >= message.id)?.[1];
}
