import { createStore, type StoreApi } from 'zustand/vanilla';
import { ownDraft, useDraftsStore } from '../../composer/drafts-store';
import { hasBegunMessage } from '../../composer/writing-place';
import { keptTopic, knownTopics } from '../../chats/topics-api';
import type { MessagesPage } from '../../core/api/message-pages';
import { publicHistoryHandle } from '../../core/api/public-chats';
import { cacheLoadMessages } from '../../core/cache/chat-cache';
import type { Chat } from '../../core/records/chat';
import { isPlaceholderId } from '../../core/records/chat-id';
import type { Message } from '../../core/records/message';
import { prepareMessages } from '../../core/secret/prepare-messages';
import { findChat, messagesOf, useChatStore } from '../../core/stores/chat-store';
import { isLocalOnlyMessage } from '../../core/stores/message-merge';
import { compareMessageIds, isNumericId, newestMessageId } from '../../core/text/ids';
import { readLocalValue, readTabValue, storeLocalValue, storeTabValue } from '../../platform/browser/local-storage';
import { fetchContextPage, fetchHistoryPage, showHistoryPage } from './history-pages';
import { unloadLongLeftChats } from './left-chats';
import { createLoadedPages } from './loaded-pages';
import { rangeOf } from './loaded-stretches';

interface HistoryState {
  /** The only topic of the group that is shown; null for all messages. */
  topicId: string | null;
  /** Whether there is nothing to show yet. */
  isLoading: boolean;
  isRefreshing: boolean;
  /** Whether the first page of this chat and topic has come or has failed. */
  historyReady: boolean;
  /** Whether the service has answered. Until then, a chat without messages may not really be empty. */
  isKnown: boolean;
  /** In private chats: whether the other person has ever written; null until that is known. */
  peerHasWritten: boolean | null;
}

export type ChatHistory = ReturnType<typeof createChatHistory>;

/**
 * How many messages stay loaded when the user leaves the chat. They are shown at once when the chat is opened again.
 */
const KEPT_MESSAGES = 160;
/** With more, each new message would take longer to draw. */
const MOST_MESSAGES = 500;

/** The history of one open chat. The messages go into the chat store. */
export function createChatHistory(chatId: string) {
  const state: StoreApi<HistoryState> = createStore(() => startOf(chatId, topicAtOpening(chatId, begunTopic(chatId))));
  const topicId = () => state.getState().topicId;
  const messages = () => listedMessages(chatId, topicId());
  /** The newest load, which alone may still change something, and a promise for its end. */
  let current = {};
  let latest = Promise.resolve();
  /** From this message on, all topics are loaded. Before it, there may be messages of single topics. */
  let wholeFrom: string | undefined;

  const forget = (isOld: (messageId: string) => boolean) =>
    useChatStore.getState().forgetMessages(chatId, ({ id }) => isOld(id));
  const pages = createLoadedPages({
    messages,
    loadBefore: (cursor) => fetchHistoryPage(chatId, cursor, topicId()),
    loadAround: (messageId) => fetchContextPage(chatId, messageId, topicId()),
    show: (page) => showHistoryPage(chatId, { topicId: topicId() }, page),
    remove: (messageId) => useChatStore.getState().removeMessage(chatId, messageId),
    forget,
  });

  /** Loads the newest page, when the chat was just opened or after a time without connection. */
  const load = ({ isRefresh = false } = {}) => {
    const run = {};
    current = run;
    const isCurrent = () => current === run;
    const chat = findChat(chatId);
    if (!chat || !hasHistory(chat)) return;
    if (chat.kind === 'secret' && !isRefresh) dropReadableMessages(chat);

    const isLoading = messages().length === 0;
    state.setState({ isLoading, isRefreshing: isRefresh });
    const isCached = chat.kind !== 'secret' && !publicHistoryHandle(chat) && !topicId();
    if (isLoading && isCached) void showCachedMessages(isCurrent);
    latest = showNewestPage(isRefresh, isCurrent)
      .catch(() => {
        // The loaded messages stay. The recovery loads the page as soon as possible.
      })
      .then(() => {
        if (!isCurrent()) return;
        const isStillLoading = messages().length === 0 && !state.getState().isKnown;
        state.setState({ historyReady: true, isLoading: isStillLoading, isRefreshing: false });
      });
  };

  const showCachedMessages = async (isCurrent: () => boolean) => {
    const cached = await prepareMessages(chatId, await cacheLoadMessages(chatId));
    if (!isCurrent() || cached.length === 0) return;
    if (messages().length === 0) useChatStore.getState().setMessages(chatId, cached);
    state.setState({ isLoading: false });
  };

  const showNewestPage = async (isRefresh: boolean, isCurrent: () => boolean) => {
    const newestKnownId = newestMessageId(messages());
    const page = await fetchHistoryPage(chatId, null, topicId());
    if (!isCurrent()) return;
    noteAnswer(page);
    pages.notePage(page, null);
    // The user may be reading old messages, so those stay. The gap between them and this page is filled later.
    const options = { newestKnownId, topicId: topicId(), allowsGap: isRefresh };
    useChatStore.getState().replaceLatestMessages(chatId, page.messages, page.prevCursor !== null, options);
  };

  /** Notes what a page tells about the chat itself. */
  const noteAnswer = ({ messages: incoming, peerHasWritten }: Omit<MessagesPage, 'prevCursor'>) => {
    state.setState({ isKnown: true, isLoading: false });
    if (peerHasWritten !== undefined) state.setState({ peerHasWritten });
    else if (incoming.some(isFromPeer)) state.setState({ peerHasWritten: true });
  };

  const isTooLong = () => !topicId() && messages().length > MOST_MESSAGES;

  /**
   * Forgets old messages that nobody looks at, as after a visit. They load again when the reader scrolls there: the newest
   * page has just shown that the service answers.
   */
  const shorten = (newestPage: MessagesPage) => {
    const kept = rangeOf([...newestPage.messages, ...messages().slice(-KEPT_MESSAGES)]);
    const wholeFromId = pages.wholeFrom();
    if (!kept || !wholeFromId) return;
    pages.reset();
    forget((id) => compareMessageIds(id, kept.oldestId) < 0 || compareMessageIds(id, wholeFromId) < 0);
    pages.notePage(newestPage, null);
  };

  /** Shows the messages of one topic alone, or all of them. */
  const selectTopic = (topic: string | null) => {
    if (topic === topicId()) return;
    leaveList();
    state.setState(startOf(chatId, topic));
    if (hasBegunMessage(chatId)) noteTopic(chatId, topic);
    load();
  };

  /** Notes the topic of what the user begins here. Other devices and tabs have their own one on screen. */
  const followDraft = () =>
    useDraftsStore.subscribe(({ drafts }, before) => {
      const isBegun = Boolean(drafts[chatId]);
      if (isBegun === Boolean(before.drafts[chatId])) return;
      if (!isBegun || ownDraft(chatId)) noteTopic(chatId, isBegun ? topicId() : null);
    });

  /** Ends all loads, and keeps only the messages that the next visit begins with. */
  const close = () => {
    current = {};
    storeTabValue(topicKey(chatId), hasBegunMessage(chatId) ? topicId() : null);
    leaveList();
    useChatStore.getState().trimMessages(chatId, KEPT_MESSAGES);
    unloadLongLeftChats(chatId);
  };

  /** Keeps only messages that the next list can show without a gap: those of one topic have many between all others. */
  const leaveList = () => {
    pages.reset();
    if (topicId()) {
      // Where the user has hidden "Все", no list shows several topics.
      if (topicAtOpening(chatId)) return;
      forget((id) => !wholeFrom || compareMessageIds(id, wholeFrom) < 0);
    }
    wholeFrom = rangeOf(listedMessages(chatId, null))?.oldestId;
  };

  return {
    chatId,
    state,
    pages,
    messages,
    load,
    noteAnswer,
    isTooLong,
    shorten,
    selectTopic,
    followDraft,
    close,
    waitForLatest: () => latest,
  };
}

export const isFromPeer = ({ from, system }: Message): boolean => from === 'them' && !system;

/** Chats that nobody has written in yet, and bots that were not started, exist only on this device. */
function hasHistory({ id, kind, publicPreview, isMember }: Chat): boolean {
  return isNumericId(id) && !(kind === 'bot' && publicPreview && isMember === false);
}

function startOf(chatId: string, topicId: string | null): HistoryState {
  const chat = findChat(chatId);
  const willLoad = chat ? hasHistory(chat) : true;
  const hasMessages = chat?.kind !== 'secret' && listedMessages(chatId, topicId).length > 0;
  return {
    topicId,
    isLoading: willLoad && !hasMessages,
    isRefreshing: false,
    historyReady: !willLoad,
    isKnown: !willLoad,
    peerHasWritten: isPlaceholderId(chatId) ? false : null,
  };
}

/** A group without a view of all messages opens with its first topic. */
function topicAtOpening(chatId: string, begunId: string | null = null): string | null {
  const topics = knownTopics(chatId);
  return topics ? keptTopic(topics, begunId) : begunId;
}

/** The topic of a begun text. It also stays known after a reload, and for the next start of the app. */
function noteTopic(chatId: string, topicId: string | null): void {
  storeTabValue(topicKey(chatId), topicId);
  storeLocalValue(topicKey(chatId), topicId);
}

const topicKey = (chatId: string) => `chat-topic:${chatId}`;

/** What the user has begun to write in a topic must not go to another one after a look into another chat. */
function begunTopic(chatId: string): string | null {
  if (!hasBegunMessage(chatId)) noteTopic(chatId, null);
  return readTabValue(topicKey(chatId)) ?? readLocalValue(topicKey(chatId));
}

function listedMessages(chatId: string, topicId: string | null): Message[] {
  return messagesOf(chatId).filter((message) => !message.parentMessageId && (!topicId || message.topicId === topicId));
}

/**
 * Removes decrypted messages from memory: they are decrypted again at each visit. Unsent messages exist only here, so
 * they stay.
 */
function dropReadableMessages({ id, messages = [] }: Chat): void {
  const { setMessages } = useChatStore.getState();
  setMessages(id, []);
  setMessages(id, messages.filter(isLocalOnlyMessage));
}
