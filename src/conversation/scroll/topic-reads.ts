/**
 * How far a group is read when its topics are read one by one. The service keeps a single read mark for the whole group,
 * so the mark stops before the first message that the user has not seen in its own topic.
 */

import { isRefused } from '../../core/api/api-errors';
import { getMessages } from '../../core/api/message-pages';
import { moment } from '../../core/moment';
import { nextChance, retryDelay } from '../../core/on-return';
import { freshChats, hasFreshChats, recountChats } from '../../core/realtime/chat-list-loader';
import { isAnnounced } from '../../core/realtime/message-events';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { isNewer } from '../../core/stores/chat-merge';
import { findChat, messagesOf, useChatStore, withChangesSince } from '../../core/stores/chat-store';
import { noteSeenAhead, seenAhead } from '../../core/stores/seen-ahead';
import { compareMessageIds, isNumericId, newestMessageId } from '../../core/text/ids';
import { isUnreadAfter } from '../view/message-groups';

/** The topic on screen. */
export interface OpenTopic {
  id: string;
  /**
   * False where the user has hidden the entry "Все", for messages of the service and of hidden topics. What people write
   * outside of topics appears nowhere then, too, but must not count as read.
   */
  needsReader: (message: Message) => boolean;
}

/** How far a chat is read. */
export interface Reading {
  /** The new read mark. Null when it has to stay. */
  mark: string | null;
  /** How many messages the user has not seen. */
  unread: number;
}

/**
 * Returns a function that is called with the newest seen message of the topic. `take` gets the result, at once or when
 * the unread messages of the other topics are loaded.
 */
export function createTopicReader(chatId: string, topic: OpenTopic, take: (reading: Reading) => void) {
  let newestSeenId = '0';
  /**
   * Null until the unread messages of all topics are loaded. If there are too many, this is the first loaded one, and the
   * earlier ones count as read with it.
   */
  let startId: string | null = null;
  /** The newest message that was here when the service last counted. */
  let countedId = '0';
  let loading: Promise<void> | null = null;

  const read = (chat: Chat): Reading => {
    const known = new Set(seenAhead(chatId));
    const isSeen = (message: Message) => {
      const seenUpTo = message.topicId === topic.id ? newestSeenId : (startId ?? '0');
      return known.has(message.id) || compareMessageIds(message.id, seenUpTo) <= 0 || !topic.needsReader(message);
    };
    const seenIds = unreadMessages(chat)
      .filter(isSeen)
      .map(({ id }) => id);
    noteSeenAhead(chatId, seenIds);
    return findReading(chat, isSeen);
  };

  const load = async () => {
    const newestId = newestMessageId(messagesOf(chatId)) ?? '0';
    // An older list does not know what other topics have got since.
    await freshChats();
    countedId = newestId;
    startId = await loadUnread(chatId);
    const chat = findChat(chatId);
    if (chat && isWithinLoaded()) take(read(chat));
  };
  /** Whoever has seen the last message does nothing that would lead to another attempt. */
  const keepLoading = (failures = 0): Promise<void> =>
    load().catch(async (error) => {
      if (isRefused(error)) return;
      await nextChance(retryDelay(failures + 1));
      await keepLoading(failures + 1);
    });
  /**
   * Whether messages are here of which no event has told. They came with a page, and other topics may have got some, too:
   * the line is dead, or the browser can have none.
   */
  const hasUncounted = ({ unread, lastReadMessageId, messages = [] }: Chat) => {
    const readId = String(lastReadMessageId ?? 0);
    const isUncounted = ({ id }: Message) => isNewer(id, countedId) && isNewer(id, readId) && !isAnnounced(id);
    return unread === 0 && messages.some(isUncounted);
  };
  const isWithinLoaded = () => startId === null || compareMessageIds(newestSeenId, startId) >= 0;

  return (seenId: string): void => {
    if (compareMessageIds(seenId, newestSeenId) > 0) newestSeenId = seenId;
    const chat = findChat(chatId);
    if (!chat || !isWithinLoaded()) return;
    if (hasFreshChats() && hasUncounted(chat)) recountChats();
    const { mark, unread } = read(chat);
    // Messages that are not on this page may belong to any topic.
    const hasAllUnread = chat.unread === 0 || (startId !== null && unread >= chat.unread);
    if (hasAllUnread && hasFreshChats()) {
      // The newest messages may be unseen for a moment, until they are on screen.
      take({ mark, unread: chat.unread });
      return;
    }
    loading ??= keepLoading().finally(() => {
      loading = null;
    });
  };
}

type ReadState = Pick<Chat, 'unread' | 'lastReadMessageId' | 'lastMessageId' | 'messages'>;

/** The mark is the last message before the first unseen one. */
export function findReading(chat: ReadState, isSeen: (message: Message) => boolean): Reading {
  if (chat.unread === 0 && isNumericId(chat.lastMessageId)) return { mark: chat.lastMessageId ?? null, unread: 0 };
  const unread = unreadMessages(chat);
  // The user has marked the group as unread, or the service counts a message that it does not send.
  if (unread.length === 0) return { mark: newestMessageId(chat.messages ?? []) ?? '0', unread: 0 };
  const firstUnseen = unread.findIndex((message) => !isSeen(message));
  const last = firstUnseen < 0 ? unread.at(-1) : unread[firstUnseen - 1];
  return { mark: last?.id ?? null, unread: unread.filter((message) => !isSeen(message)).length };
}

const unreadMessages = ({ lastReadMessageId, messages = [] }: ReadState): Message[] =>
  messages.filter((message) => isUnreadAfter(String(lastReadMessageId ?? 0), message));

/** Enough for 1,000 messages. */
const MAX_PAGES = 20;

/** Loads the unread messages of all topics. If there are too many, returns the id of the first loaded one, and else 0. */
async function loadUnread(chatId: string): Promise<string> {
  const askedAt = moment();
  const mark = String(findChat(chatId)?.lastReadMessageId ?? 0);
  let loaded: Message[] = [];
  let cursor: string | null = null;
  let isWhole = false;
  for (let count = 0; count < MAX_PAGES && !isWhole; count += 1) {
    const { messages, prevCursor } = await getMessages(chatId, cursor);
    loaded = [...messages, ...loaded];
    cursor = prevCursor;
    isWhole = !prevCursor || compareMessageIds(messages[0]?.id ?? '0', mark) <= 0;
  }
  // All at once, because the user may leave the chat meanwhile. A part of them would leave a gap in its history.
  useChatStore.getState().mergeMessages(chatId, withChangesSince(askedAt, loaded));
  return isWhole ? '0' : (loaded.find((message) => isUnreadAfter(mark, message))?.id ?? '0');
}
