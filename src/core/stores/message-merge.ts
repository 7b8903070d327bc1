/** Merges the messages from the service, from events and from this device into one list. Does not use the store. */

import type { Message } from '../records/message';
import { compareMessageIds, isNumericId } from '../text/ids';
import { higherStatus } from '../text/message-status';
import { hasSameEntries, isSameData } from '../text/same-data';
import { compareTimes, sortMessages } from './message-order';

type Messages = readonly Message[];

/** The id that the service's copy of an own message shares with the copy on the screen. */
export const messageClientKey = ({ id, clientId }: Message): string | undefined =>
  clientId || (id.startsWith('pending-') ? id : undefined);

/** Whether only this device knows the message. Then its absence on a page does not mean that it was deleted. */
export const isLocalOnlyMessage = ({ id, localOnly, pending, failed }: Message): boolean =>
  Boolean(localOnly || pending || failed) || id.startsWith('pending-');

/** Replaces a message by its new copy. The status of an own message never goes back. */
function keepOwnStatus(known: Message | undefined, next: Message): Message {
  if (known?.from !== 'me' || next.from !== 'me') return next;
  const status = higherStatus(known.status, next.status);
  return status === next.status ? next : { ...next, status };
}

/** Returns the known record if the new copy is equal, so that its row does not render again. */
export function mergeMessage(known: Message | undefined, next: Message): Message {
  const merged = keepOwnStatus(known, keepNewerEdit(known, next));
  return known && isSameData(known, merged) ? known : merged;
}

/** A page that was loaded before an edit can arrive after it. It must not restore the old text. */
function keepNewerEdit(known: Message | undefined, next: Message): Message {
  if (!known?.editedAt) return next;
  const isOlder = !next.editedAt || compareTimes(next.editedAt, known.editedAt) < 0;
  if (!isOlder) return next;
  const { text, caption, attachments, editedAt } = known;
  return { ...next, text, caption, attachments, editedAt };
}

/** Merges two lists. Unchanged messages, and an unchanged list, stay the same objects. */
export function mergeMessageLists(existing: Message[], incoming: Messages): Message[] {
  if (incoming.length === 0) return existing;
  const page = new Map(incoming.map((message) => [message.id, message]));
  const pageByClientId = new Map<string | undefined, Message>();
  for (const message of page.values()) if (message.clientId) pageByClientId.set(message.clientId, message);

  const merged: Message[] = [];
  const places = new Map<string, number>();
  const placeholders = new Map<string, Message>();
  for (const message of existing) {
    const next = page.get(message.id);
    const sent = next ? undefined : findSentCopy(message, pageByClientId);
    if (next) places.set(next.id, merged.length);
    if (sent) placeholders.set(sent.id, message);
    else merged.push(message);
  }
  for (const next of page.values()) {
    const place = places.get(next.id) ?? merged.length;
    merged[place] = mergeMessage(merged[place] ?? placeholders.get(next.id), next);
  }

  const sorted = sortMessages(merged);
  return hasSameEntries(existing, sorted) ? existing : sorted;
}

function findSentCopy(message: Message, pageByClientId: Map<string | undefined, Message>): Message | undefined {
  if (pageByClientId.size === 0) return undefined;
  const sent = pageByClientId.get(messageClientKey(message));
  return sent && !isNumericId(message.id) ? sent : undefined;
}

export interface MessageWindow {
  /** Whether the service has messages before the page. */
  hasOlder?: boolean;
  /**
   * The newest message that was known before the page was requested, or null. The page may lack later messages. Earlier
   * messages that it lacks were deleted. If undefined, all messages after the page stay.
   */
  newestKnownId?: string | null;
  /** Whether the caller remembers where messages are missing. Then older messages stay, even with a gap to the page. */
  allowsGap?: boolean;
}

/** Replaces the messages of a period by a page from the service. */
function replaceMessageWindow(existing: Message[], page: Messages, window: MessageWindow = {}): Message[] {
  const ids = page
    .map(({ id }) => id)
    .filter(isNumericId)
    .sort(compareMessageIds);
  const [oldest] = ids;
  const newest = ids.at(-1);
  const keepsOlder = window.hasOlder && oldest !== undefined && (window.allowsGap || isConnected(existing, oldest));

  const pageIds = new Set(page.map(({ id }) => id));
  const kept = existing.filter((message) => {
    if (pageIds.has(message.id) || isLocalOnlyMessage(message)) return true;
    if (!isNumericId(message.id)) return false;
    const isAfterPage = newest === undefined || compareMessageIds(message.id, newest) > 0;
    if (isAfterPage) return isMissedByPage(message.id, window);
    return keepsOlder && compareMessageIds(message.id, oldest) < 0;
  });
  return mergeMessageLists(kept.length === existing.length ? existing : kept, page);
}

const isMissedByPage = (id: string, { newestKnownId }: MessageWindow): boolean =>
  !newestKnownId || compareMessageIds(id, newestKnownId) > 0;

/**
 * The messages that were deleted before the service sent a page, which has replaced those of its period. Of the messages
 * that went, the ones before the page were only unloaded.
 */
export function deletedBefore(page: Messages, hasOlder: boolean, before: Messages, after: Messages): string[] {
  const keptIds = new Set(after.map(({ id }) => id));
  const isInPeriod = (id: string) => !hasOlder || page.some((message) => compareMessageIds(message.id, id) < 0);
  return before.map(({ id }) => id).filter((id) => isNumericId(id) && !keptIds.has(id) && isInPeriod(id));
}

/** Does the same for some of the messages, such as the comments of one post. The others stay. */
export function replaceWindowAmong(
  messages: Message[],
  isCovered: (message: Message) => boolean,
  page: Messages,
  window: MessageWindow,
): Message[] {
  const others = messages.filter((message) => !isCovered(message));
  if (others.length === 0) return replaceMessageWindow(messages, page, window);
  const merged = mergeMessageLists(others, replaceMessageWindow(messages.filter(isCovered), page, window));
  return hasSameEntries(messages, merged) ? messages : merged;
}

/** Whether no message can be missing between the earlier messages and the page. */
function isConnected(existing: Messages, oldest: string): boolean {
  const before = String(BigInt(oldest) - 1n);
  return existing.some(({ id }) => id === oldest || id === before);
}
