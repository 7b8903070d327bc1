import { type RefObject, useEffect } from 'react';
import { arePanesInSight, onPanesCovered } from '../../calls/panes-in-sight';
import { isMarkedUnread, markChatRead } from '../../chats/read-mark';
import type { Chat } from '../../core/records/chat';
import { isUnreadable } from '../../core/secret/cipher';
import { findChat, findMessage, patchChat, useChatStore } from '../../core/stores/chat-store';
import { isSwitchOn } from '../../core/stores/switches';
import { compareMessageIds, isNumericId, newestMessageId } from '../../core/text/ids';
import type { ChatHistory } from '../history/chat-history';
import type { ConversationView } from '../view/conversation-view';
import { createTopicReader, type OpenTopic, type Reading } from './topic-reads';
import { isUnreadAfter } from '../view/message-groups';
import { onReturn } from '../../core/on-return';
import { visibleRows } from '../view/scroll-anchor';

const FLUSH_DELAY_MS = 200;
/** After a change, rows can take this long to reach their final places. */
const SETTLE_MS = 160;

type ListRef = RefObject<HTMLElement | null>;

/**
 * Marks the chat as read up to the newest message that was really seen. `chatId` is null for chats that the user only
 * visits. `topic` is null while the messages of all topics are on screen, and undefined while that may still change.
 */
export function useReadTracker(
  chatId: string | null,
  list: ListRef,
  view: ConversationView,
  topic: OpenTopic | null | undefined,
): void {
  useEffect(() => (chatId ? startTracking(chatId, list, view, topic) : undefined), [chatId, list, view, topic]);
}

/** Whether the user is looking at this chat. */
const isChatOnScreen = (chatId: string, list: HTMLElement): boolean =>
  arePanesInSight() && useChatStore.getState().activeChatId === chatId && isElementVisibleEnough(list);

/** Whether enough of an element is inside the window to have been looked at. */
function isElementVisibleEnough(element: HTMLElement): boolean {
  const { display, visibility, opacity } = getComputedStyle(element);
  if (!element.isConnected || display === 'none' || visibility === 'hidden' || Number(opacity) === 0) return false;
  const { top, right, bottom, left, height } = element.getBoundingClientRect();
  const visibleWidth = Math.min(right, window.innerWidth) - Math.max(left, 0);
  const visibleHeight = Math.min(bottom, window.innerHeight) - Math.max(top, 0);
  return visibleWidth > 0 && visibleHeight > 0 && visibleHeight >= Math.min(height * 0.35, 180);
}

/** Whether enough of a row is visible to count its message as read. */
export const isRowRead = (height: number, visiblePart: number): boolean =>
  height > 0 && visiblePart >= Math.min(height, Math.max(height / 2, 24), 120);

/** How many unread messages remain after the chat was read up to this message. */
export function unreadAfter({ unread, messages = [] }: Pick<Chat, 'unread' | 'messages'>, messageId: string): number {
  return unread && Math.min(unread, messages.filter((message) => isUnreadAfter(messageId, message)).length);
}

/**
 * Whether unread messages may still have to load. On a slow line, what arrives meanwhile is on screen before them, and they
 * would count as read with it.
 */
function isUnreadMissing(chatId: string, { pages }: ChatHistory): boolean {
  const chat = findChat(chatId);
  if (!chat || pages.wholeFrom() !== null || isMarkedUnread(chat)) return false;
  return unreadAfter(chat, String(chat.lastReadMessageId ?? 0)) < chat.unread;
}

function startTracking(
  chatId: string,
  listRef: ListRef,
  { scroller, state, history }: ConversationView,
  topic: OpenTopic | null | undefined,
): () => void {
  let sentId = '0';
  let seenId: string | null = null;
  let flushTimer: ReturnType<typeof setTimeout> | undefined;
  let settleTimer: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;

  /** When another topic is chosen, its messages are on screen before this tracker ends. */
  const isOtherTopic = () => useChatStore.getState().shownTopicId !== (topic?.id ?? null);

  const measure = () => {
    if (isUnreadMissing(chatId, history)) return;
    // Unread messages on screen are only passed by until a jump has loaded its message. What arrives then in sight is not
    // among them.
    if (state.getState().jumpStatus?.status === 'loading' && findChat(chatId)?.unread) return;
    const list = listRef.current;
    const id = list && !isOtherTopic() && isChatOnScreen(chatId, list) ? newestSeenId(chatId, list) : null;
    if (id === null) return;
    if (seenId === null || compareMessageIds(id, seenId) > 0) seenId = id;
    if (topic !== undefined) flushTimer ??= setTimeout(flush, FLUSH_DELAY_MS);
  };

  /** May be called after the user has left the chat. The messages have been seen all the same. */
  const markRead = ({ mark, unread }: Reading) => {
    if (mark === null) {
      patchChat(chatId, { unread });
      return;
    }
    const chat = findChat(chatId);
    if (compareMessageIds(mark, sentId) <= 0 && !chat?.manualUnread && unread === chat?.unread) return;
    sentId = mark;
    markChatRead(chatId, mark, unread).catch(() => {
      // The mark is sent again in the background.
    });
  };
  const readTopic = topic && createTopicReader(chatId, topic, markRead);

  const flush = () => {
    clearTimeout(flushTimer);
    flushTimer = undefined;
    const id = seenId;
    const chat = findChat(chatId);
    seenId = null;
    if (id === null || !chat || !isSwitchOn('autoMarkRead')) return;
    if (readTopic) readTopic(id);
    else markRead({ mark: id, unread: unreadAfter(chat, id) });
  };

  const measureSoon = () => {
    cancelAnimationFrame(frame);
    clearTimeout(settleTimer);
    frame = requestAnimationFrame(measure);
    settleTimer = setTimeout(measure, SETTLE_MS);
  };
  const stops = [
    scroller.onMove(measure),
    history.pages.state.subscribe(measureSoon),
    state.subscribe(({ jumpStatus }, before) => {
      if (jumpStatus !== before.jumpStatus) measureSoon();
    }),
    useChatStore.subscribe(({ chats }, before) => {
      if (chats === before.chats) return;
      const find = ({ id }: Chat) => id === chatId;
      const [former, chat] = [before.chats.find(find), chats.find(find)];
      // The user has seen the messages before marking the chat as unread.
      if (chat?.manualUnread && !former?.manualUnread) seenId = null;
      if (hasNews(former, chat)) measureSoon();
    }),
    onReturn(measure),
    onPanesCovered(measureSoon),
  ];
  measureSoon();

  return () => {
    for (const stop of stops) stop();
    cancelAnimationFrame(frame);
    clearTimeout(settleTimer);
    // The user has not read the messages that were there for a moment until the right topic came.
    if (topic !== undefined || !isOtherTopic()) flush();
  };
}

function newestSeenId(chatId: string, list: HTMLElement): string | null {
  const { top: listTop, bottom: listBottom } = list.getBoundingClientRect();
  const chat = findChat(chatId);
  const readId = String(chat?.lastReadMessageId ?? 0);
  const seen = visibleRows(list).findLast(({ messageId, top, bottom }) => {
    const visiblePart = Math.min(bottom, listBottom) - Math.max(top, listTop);
    if (!isNumericId(messageId) || !isRowRead(bottom - top, visiblePart)) return false;
    // Another device of the user may have the key. Until then, nobody has read the words.
    const message = findMessage(chatId, messageId);
    return !message || !isUnreadable(message) || !isUnreadAfter(readId, message);
  });
  if (seen) return seen.messageId;
  // An empty chat that was marked as unread by hand has no message id to send.
  const isMarkedOnly = chat && isMarkedUnread(chat) && !chat.messages?.length && !isNumericId(chat.lastMessageId);
  return isMarkedOnly ? '0' : null;
}

function hasNews(before: Chat | undefined, chat: Chat | undefined): boolean {
  if (before === chat || !chat) return false;
  const isSameList = before?.messages === chat.messages || newestIdOf(before) === newestIdOf(chat);
  return !isSameList || before?.unread !== chat.unread || before?.manualUnread !== chat.manualUnread;
}

const newestIdOf = (chat: Chat | undefined) => newestMessageId(chat?.messages ?? []);
