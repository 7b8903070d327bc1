/** Rules for the order, the days and the authors of messages in the list. */

import type { Chat, ChatKind } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { messageClientKey } from '../../core/stores/message-merge';
import { writtenAt } from '../../core/stores/message-order';
import { compareMessageIds, isNumericId } from '../../core/text/ids';
import { localFormat } from '../../core/stores/date-formats';
import { nextMidnight } from '../../core/text/times';

interface ListPart {
  postId: string | null;
  topicId: string | null;
  /** The messages of the picked days; null for all days. */
  pickedIds: ReadonlySet<string> | null;
}

/** The messages of the chat itself, of one topic, or the comments on a post. Expired messages are left out. */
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
 * Files take time to upload, so a text that was written after them arrives first. Above a large album the author would
 * not find it. So the author sees both in the order of writing until the page is loaded again.
 */
function inWrittenOrder(messages: Message[]): Message[] {
  let ordered = messages;
  for (const [index, message] of messages.entries()) {
    const writtenAt = message.attachments?.length ? writtenHereAt(message) : 0;
    if (!writtenAt) continue;
    // A message never moves to another day.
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

/** When the user wrote the message on this page, by this device's clock. 0 for all other messages. */
function writtenHereAt(message: Message | undefined): number {
  const time = message ? writtenAt(message) : 0;
  return time >= PAGE_OPENED_AT ? time : 0;
}

/** When the list changes without a new message: at midnight, or when a message expires. */
export function nextChangeAt(messages: readonly Message[], now: Date): number {
  const expiries = messages.map(expiryOf).filter((time) => time > now.getTime());
  return Math.min(nextMidnight(now), ...expiries);
}

const expiryOf = ({ expiresAt }: Message): number => (expiresAt ? Date.parse(expiresAt) : Number.NaN);

interface DayGroup {
  /** The local date, for example "2025-06-12". */
  key: string;
  label: string;
  messages: Message[];
}

/** Groups the messages by local days and keeps their order. A message without a time belongs to today. */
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

/**
 * The day of an unsent message. Only this device has dated it, and the clock may be wrong. So the day must lie between
 * those of its neighbours.
 */
function dateBetween(before: Date | null, written: Date, later: readonly Message[]): Date {
  if (before && written < before) return before;
  const next = readDate(later.find(({ writtenAfterId }) => !writtenAfterId)?.rawTime);
  return next && written > next ? next : written;
}

/** "Сегодня", "Вчера" or "12 июня". Days of other years have their year. */
function dayLabel(date: Date, now: Date): string {
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (dayKey(date) === dayKey(now)) return 'Сегодня';
  if (dayKey(date) === dayKey(yesterday)) return 'Вчера';
  return (date.getFullYear() === now.getFullYear() ? DAY : DAY_AND_YEAR).format(date);
}

const DAY = localFormat({ day: 'numeric', month: 'long' });
const DAY_AND_YEAR = localFormat({ day: 'numeric', month: 'long', year: 'numeric' });

const dayKey = (date: Date): string =>
  [date.getFullYear(), date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, '0')).join('-');

function readDate(time: string | undefined): Date | null {
  const date = time ? new Date(time) : null;
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

/** Whether two neighbouring messages share one name and one avatar. Posts of a channel never do. */
export function isSameRun(a: Message | undefined, b: Message | undefined, kind: ChatKind): boolean {
  if (!a || !b || a.system || b.system) return false;
  const arePosts = kind === 'channel' && !a.parentMessageId;
  return !arePosts && senderKey(a) === senderKey(b);
}

/** A channel and a person can have the same number. The user's own message has no author while it is being sent. */
function senderKey({ from, senderChannel, authorId, author }: Message): string {
  if (senderChannel) return `${from}:channel:${senderChannel.id}`;
  return from === 'me' ? from : `${from}:${authorId ?? author}`;
}

/** The chat's data for messages that appear under the name of the chat. */
export type SenderChat = Pick<Chat, 'id' | 'kind' | 'name' | 'avatar' | 'myRole'>;

/**
 * The message with the name and picture that the list shows. Posts, answers of bots and comments of the channel's owner
 * appear under the name of the chat.
 */
export function withChannelSender(message: Message, chat: SenderChat, isThreadOpen: boolean): Message {
  const { id, kind, name, avatar, myRole } = chat;
  const isComment = isThreadOpen || Boolean(message.parentMessageId);
  const isOwnersComment = kind === 'channel' && isComment && message.from === 'me' && myRole === 'owner';
  if (message.senderChannel || isOwnersComment) {
    const { senderChannel: sender = { id } } = message;
    // This channel may have another name by now.
    const senderChannel = sender.id === id ? { id, name, avatar } : sender;
    return { ...message, senderChannel, author: senderChannel.name, authorAvatar: senderChannel.avatar };
  }
  const isFromChat = kind === 'channel' ? !isComment : kind === 'bot' && message.from === 'them';
  return isFromChat ? { ...message, author: name, authorAvatar: avatar } : message;
}

/** The messages that have come at the end. Empty when none of the earlier ones is left. */
export function newMessages(before: readonly Message[], now: readonly Message[]): Message[] {
  if (before.at(-1) === now.at(-1)) return [];
  const place = placeAfter(before, now);
  return place > 0 ? now.slice(place) : [];
}

/** The place after the last of the earlier messages that is left. */
export function placeAfter(before: readonly Message[], now: readonly Message[]): number {
  const known = new Set(before.map(keyOf));
  return now.findLastIndex((message) => known.has(keyOf(message))) + 1;
}

/** This key stays the same when the service gives the message an id. */
const keyOf = (message: Message): string => messageClientKey(message) ?? message.id;

/** Whether this is a message of somebody else after the last read one. Comments do not count. */
export const isUnreadAfter = (readId: string, { id, from, parentMessageId }: Message): boolean =>
  from === 'them' && !parentMessageId && isNumericId(id) && compareMessageIds(id, readId) > 0;

/** The first unread message. */
export function findUnreadSeparator(chat: Pick<Chat, 'unread' | 'lastReadMessageId'>, messages: readonly Message[]) {
  const { unread, lastReadMessageId } = chat;
  if (!unread || !lastReadMessageId) return null;
  return messages.find((message) => isUnreadAfter(String(lastReadMessageId), message))?.id ?? null;
}
