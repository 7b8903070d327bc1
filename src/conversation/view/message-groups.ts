/** In which order and under which names messages stand in the list. Pure rules. */

import type { Chat, ChatKind } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { messageClientKey } from '../../core/stores/message-merge';
import { compareMessageIds, isNumericId } from '../../core/text/ids';

export interface ListPart {
  postId: string | null;
  topicId: string | null;
  /** The messages of the days that were picked; null for all days. */
  pickedIds: ReadonlySet<string> | null;
}

/** The messages of the chat itself, of one of its topics, or the comments on a post; none whose time is over. */
export function visibleMessages(messages: readonly Message[], part: ListPart, now: Date): Message[] {
  const { postId, topicId, pickedIds } = part;
  if (postId) return inWrittenOrder(messages.filter(({ parentMessageId }) => parentMessageId === postId));
  return inWrittenOrder(
    messages.filter(
      (message) =>
        !message.parentMessageId &&
        (!topicId || message.topicId === topicId) &&
        (!pickedIds || pickedIds.has(message.id)) &&
        !(expiryOf(message) <= now.getTime()),
    ),
  );
}

/**
 * Files take their time, and what is written after them arrives first. Above a large album it would look lost to the
 * one who has just written it: here both stay as they were written until the page is loaded anew.
 */
function inWrittenOrder(messages: Message[]): Message[] {
  let ordered = messages;
  for (const [index, message] of messages.entries()) {
    const writtenAt = message.attachments?.length ? writtenHereAt(message) : 0;
    if (!writtenAt) continue;
    // Days stay in their order.
    const isLater = (other: Message | undefined) => writtenHereAt(other) > writtenAt && dayOf(other) === dayOf(message);
    let place = index;
    while (isLater(ordered[place - 1])) place -= 1;
    if (place === index) continue;
    ordered = [...ordered.slice(0, place), message, ...ordered.slice(place, index), ...ordered.slice(index + 1)];
  }
  return ordered;
}

const dayOf = (message: Message | undefined): string => {
  const date = readDate(message?.rawTime);
  return date ? dayKey(date) : '';
};

const PAGE_OPENED_AT = Date.now();

/** By the clock that names own messages; 0 for those of others and from before. */
function writtenHereAt(message: Message | undefined): number {
  const key = message?.from === 'me' && messageClientKey(message);
  const time = key ? Number(key.split('-')[1]) : 0;
  return time >= PAGE_OPENED_AT ? time : 0;
}

/** When the list looks different although no message has come: at midnight, or when a message ends. */
export function nextChangeAt(messages: readonly Message[], now: Date): number {
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1).getTime();
  const expiries = messages.map(expiryOf).filter((time) => time > now.getTime());
  return Math.min(midnight, ...expiries);
}

const expiryOf = ({ expiresAt }: Message): number => (expiresAt ? Date.parse(expiresAt) : Number.NaN);

export interface DayGroup {
  /** The local date, e.g. "2025-06-12". */
  key: string;
  label: string;
  messages: Message[];
}

/** The messages by their local days, in their order; a message without a time belongs to today. */
export function groupMessagesByDay(messages: readonly Message[], now: Date): DayGroup[] {
  const groups = new Map<string, DayGroup>();
  const seen = new Set<string>();
  let before: Date | null = null;
  for (const [index, message] of messages.entries()) {
    if (seen.has(message.id)) continue;
    seen.add(message.id);
    const written = readDate(message.rawTime) ?? now;
    const date: Date = message.writtenAfterId ? dateBetween(before, written, messages.slice(index + 1)) : written;
    before = date;
    const key = dayKey(date);
    const group = groups.get(key);
    if (group) group.messages.push(message);
    else groups.set(key, { key, label: dayLabel(date, now), messages: [message] });
  }
  return [...groups.values()];
}

/** The day of a message that only this device has dated, whose clock may be wrong: its neighbours know better. */
function dateBetween(before: Date | null, written: Date, later: readonly Message[]): Date {
  if (before && written < before) return before;
  const next = readDate(later.find(({ writtenAfterId }) => !writtenAfterId)?.rawTime);
  return next && written > next ? next : written;
}

/** "Сегодня", "Вчера", "12 июня", and with its year any day of another one. */
export function dayLabel(date: Date, now: Date): string {
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (dayKey(date) === dayKey(now)) return 'Сегодня';
  if (dayKey(date) === dayKey(yesterday)) return 'Вчера';
  return (date.getFullYear() === now.getFullYear() ? DAY : DAY_AND_YEAR).format(date);
}

const DAY = new Intl.DateTimeFormat('ru-RU', { day: 'numeric', month: 'long' });
const DAY_AND_YEAR = new Intl.DateTimeFormat('ru-RU', { day: 'numeric', month: 'long', year: 'numeric' });

const dayKey = (date: Date): string =>
  [date.getFullYear(), date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, '0')).join('-');

function readDate(time: string | undefined): Date | null {
  const date = time ? new Date(time) : null;
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

/** Whether two neighbours share one name and one avatar. Posts of a channel stand apart from each other. */
export function isSameRun(a: Message | undefined, b: Message | undefined, kind: ChatKind): boolean {
  if (!a || !b || a.system || b.system) return false;
  const arePosts = kind === 'channel' && !a.parentMessageId;
  return !arePosts && senderKey(a) === senderKey(b);
}

/** An own message has no author yet while it is being sent. */
const senderKey = ({ from, senderChannel, authorId, author }: Message): string =>
  [from, senderChannel?.id ?? (from === 'them' ? (authorId ?? author) : '')].join(':');

/** Whose name a message can bear besides its author's. */
export type SenderChat = Pick<Chat, 'id' | 'kind' | 'name' | 'avatar' | 'myRole'>;

/** The message as the list shows it: posts and answers of bots come from the chat, and so do its owner's comments. */
export function withChannelSender(message: Message, chat: SenderChat, isThreadOpen: boolean): Message {
  const { id, kind, name, avatar, myRole } = chat;
  const isComment = isThreadOpen || Boolean(message.parentMessageId);
  const isOwnersComment = kind === 'channel' && isComment && message.from === 'me' && myRole === 'owner';
  if (message.senderChannel || isOwnersComment) {
    const senderChannel = message.senderChannel ?? { id, name, avatar };
    return { ...message, senderChannel, author: senderChannel.name, authorAvatar: senderChannel.avatar };
  }
  const isFromChat = kind === 'channel' ? !isComment : kind === 'bot' && message.from === 'them';
  return isFromChat ? { ...message, author: name, authorAvatar: avatar } : message;
}

/** The messages after the one that was the last before; none when that one is gone. */
export function newMessages(before: readonly Message[], now: readonly Message[]): Message[] {
  const last = before.at(-1);
  if (!last || last === now.at(-1)) return [];
  const place = now.findLastIndex((message) => keyOf(message) === keyOf(last));
  return place < 0 ? [] : now.slice(place + 1);
}

/** A message keeps it when the service gives it an id. */
const keyOf = (message: Message): string => messageClientKey(message) ?? message.id;

/** Whether somebody else wrote a message after the one up to which the chat was read. Comments are not counted. */
export const isUnreadAfter = (readId: string, { id, from, parentMessageId }: Message): boolean =>
  from === 'them' && !parentMessageId && isNumericId(id) && compareMessageIds(id, readId) > 0;

/** Before which message the unread ones begin. */
export function findUnreadSeparator(chat: Pick<Chat, 'unread' | 'lastReadMessageId'>, messages: readonly Message[]) {
  const { unread, lastReadMessageId } = chat;
  if (!unread || !lastReadMessageId) return null;
  return messages.find((message) => isUnreadAfter(String(lastReadMessageId), message))?.id ?? null;
}
