/**
 * Messages of groups that the user has seen in their topics, although the group's read mark stands before them. The
 * service has only that mark, and counts them as unread. This device remembers them until the mark has passed them.
 */

import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import type { Chat } from '../records/chat';
import { compareMessageIds } from '../text/ids';
import { onMessagesRemoved } from './removal-news';
import { getSignedInUserId } from './signed-in-user';

const KEY_START = 'chat-seen-ahead:';
const keyOf = (chatId: string) => `${KEY_START}${getSignedInUserId()}:${chatId}`;

/** What the browser's storage did not take. It lasts until the page closes. */
const unstored = new Map<string, readonly string[]>();

/** The ids of the seen messages of a group. */
export function seenAhead(chatId: string): readonly string[] {
  const known = unstored.get(chatId) ?? readLocalJson(keyOf(chatId));
  return Array.isArray(known) ? known.map(String) : [];
}

export function noteSeenAhead(chatId: string, messageIds: readonly string[]): void {
  const known = seenAhead(chatId);
  const all = new Set([...known, ...messageIds]);
  if (all.size > known.length) remember(chatId, [...all]);
}

/** Forgets all but these messages. */
export const keepSeenAhead = (chatId: string, messageIds: readonly string[]): void =>
  remember(
    chatId,
    seenAhead(chatId).filter((id) => messageIds.includes(id)),
  );

function remember(chatId: string, messageIds: readonly string[]): void {
  const isStored = storeLocalValue(keyOf(chatId), messageIds.length > 0 ? JSON.stringify(messageIds) : null);
  if (isStored) unstored.delete(chatId);
  else unstored.set(chatId, messageIds);
}

// The service no longer counts a deleted message.
onMessagesRemoved(({ chatId, messageIds }) => {
  const known = seenAhead(chatId);
  const left = messageIds ? known.filter((id) => !messageIds.includes(id)) : [];
  if (left.length < known.length) remember(chatId, left);
});

type ServiceCount = Pick<Chat, 'id' | 'unread' | 'lastReadMessageId'>;

const doubtful = new Set<string>();
let check = (chatId: string): unknown => doubtful.add(chatId);

/** The handler is called for groups whose messages may all have been seen. */
export function watchDoubtfulCounts(handler: (chatId: string) => unknown): void {
  check = handler;
  for (const chatId of doubtful) handler(chatId);
  doubtful.clear();
}

/** How many of the messages that the service counts after its read mark the user has not seen. */
export function countUnseen({ id, unread, lastReadMessageId }: ServiceCount): number {
  const known = seenAhead(id);
  const ahead = known.filter((messageId) => compareMessageIds(messageId, String(lastReadMessageId ?? 0)) > 0);
  if (ahead.length < known.length) remember(id, ahead);
  if (ahead.length === 0 || unread === 0) return unread;
  if (unread > ahead.length) return unread - ahead.length;
  // The mark stands before an unseen message. Either that one was deleted, or seen ones were while this device was away.
  check(id);
  return 1;
}
