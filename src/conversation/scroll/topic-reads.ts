/**
 * How far a group is read when its topics are read one by one. The service keeps a single read mark for the whole group,
 * so the mark stops before the first message that the user has not seen in its own topic.
 */

import { getMessages } from '../../core/api/message-pages';
import { hasFreshChats } from '../../core/realtime/chat-list-loader';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { compareMessageIds, isNumericId, newestMessageId } from '../../core/text/ids';
import { readLocalValue, storeLocalValue } from '../../platform/local-storage';
import { isUnreadAfter } from '../view/message-groups';

/** The topic on screen. */
export interface OpenTopic {
  id: string;
  /** False for messages that no list shows: those of hidden topics, when the user has hidden the entry "Все" too. */
  canBeSeen: (message: Message) => boolean;
}

/**
 * The newest message that the user has seen in each topic. Ids of topics are unique among all groups. The device keeps
 * them until the group is read, because the user may come back for the next topic on another day.
 */
const seenInTopics = new Map<string, string>();
const SEEN_KEY = 'chat-seen-in-topic:';
const keyOf = (topicId: string) => `${SEEN_KEY}${getSignedInUserId()}:${topicId}`;

const seenIn = (topicId: string | null | undefined): string =>
  seenInTopics.get(topicId ?? '') ?? readLocalValue(keyOf(topicId ?? '')) ?? '0';

function noteSeen(topicId: string, messageId: string): void {
  if (compareMessageIds(messageId, seenIn(topicId)) <= 0) return;
  seenInTopics.set(topicId, messageId);
  storeLocalValue(keyOf(topicId), messageId);
}

/** The read mark of the group says the same about these topics from now on. */
function forgetRead(chat: ReadState, mark: string): void {
  for (const topicId of new Set(unreadMessages(chat).map((message) => message.topicId))) {
    if (compareMessageIds(seenIn(topicId), mark) <= 0) storeLocalValue(keyOf(topicId ?? ''), null);
  }
}

/**
 * Returns a function that takes the newest seen message of the topic, and finds the read mark for the group. Null when
 * the mark has to stay. `retry` is called with the newest seen message when the function can find more than before.
 */
export function createTopicReader(chatId: string, topic: OpenTopic, retry: (seenId: string) => void) {
  /** How many unread messages the service counts, but does not send. Null until the others are loaded. */
  let unsent: number | null = null;
  let loading: Promise<void> | null = null;
  let isTooLong = false;

  const load = async () => {
    const isWhole = await loadUnread(chatId);
    const chat = findChat(chatId);
    isTooLong = !isWhole;
    if (isTooLong || !chat) return;
    unsent = Math.max(0, chat.unread - unreadMessages(chat).length);
    retry(seenIn(topic.id));
  };
  const isSeen = (message: Message) =>
    compareMessageIds(message.id, seenIn(message.topicId)) <= 0 || !topic.canBeSeen(message);

  return (chat: Chat, seenId: string): string | null => {
    noteSeen(topic.id, seenId);
    // An older list does not know what other topics have got since.
    if (!hasFreshChats()) return null;
    // Messages that are not on this page may belong to any topic.
    const hasAllUnread = unsent !== null && unreadMessages(chat).length + unsent >= chat.unread;
    if (chat.unread === 0 || hasAllUnread) {
      const mark = findReadMark(chat, isSeen);
      if (mark !== null) forgetRead(chat, mark);
      return mark;
    }
    if (isTooLong) return null;
    loading ??= load()
      .catch(() => {
        // The next seen message starts another attempt.
      })
      .finally(() => {
        loading = null;
      });
    return null;
  };
}

type ReadState = Pick<Chat, 'unread' | 'lastReadMessageId' | 'lastMessageId' | 'messages'>;

/** The last message before the first unseen one. */
export function findReadMark(chat: ReadState, isSeen: (message: Message) => boolean): string | null {
  if (chat.unread === 0 && isNumericId(chat.lastMessageId)) return chat.lastMessageId ?? null;
  const unread = unreadMessages(chat);
  // The user has marked the group as unread, or the service counts a message that it does not send.
  if (unread.length === 0) return newestMessageId(chat.messages ?? []) ?? '0';
  const firstUnseen = unread.findIndex((message) => !isSeen(message));
  return (firstUnseen < 0 ? unread.at(-1) : unread[firstUnseen - 1])?.id ?? null;
}

const unreadMessages = ({ lastReadMessageId, messages = [] }: ReadState): Message[] =>
  messages.filter((message) => isUnreadAfter(String(lastReadMessageId ?? 0), message));

/** Enough for 500 messages. A group with more of them stays unread until the user marks it as read in the list. */
const MAX_PAGES = 10;

/** Loads the unread messages of all topics. Returns whether these are all. */
async function loadUnread(chatId: string): Promise<boolean> {
  let cursor: string | null = null;
  for (let count = 0; count < MAX_PAGES; count += 1) {
    const { messages, prevCursor } = await getMessages(chatId, cursor);
    useChatStore.getState().mergeMessages(chatId, messages);
    const chat = findChat(chatId);
    const oldestId = messages[0]?.id ?? '0';
    const isBeforeMark = compareMessageIds(oldestId, String(chat?.lastReadMessageId ?? 0)) <= 0;
    if (!prevCursor || isBeforeMark) return true;
    cursor = prevCursor;
  }
  return false;
}
