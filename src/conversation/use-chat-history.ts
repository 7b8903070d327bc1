import { useEffect, useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import { publicHistoryHandle } from '../core/api/public-chats';
import { onAppEvent } from '../core/events';
import { getSocket } from '../core/connection/socket';
import type { Chat } from '../core/records/chat';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isNumericId, newestMessageId } from '../core/text/ids';
import type { ChatHistory } from './history/chat-history';
import type { CommentsThread } from './history/comments-thread';
import { useConversationState } from './view/conversation-state';
import type { ConversationView } from './view/conversation-view';
import { createHistoryRecovery } from './history/history-recovery';
import { fetchRecoveryPage, type HistoryPart, showHistoryPage } from './history/history-pages';
import { onReturn } from '../core/on-return';

const RECOVERY_EVERY_MS = 60_000;

/** Loads the open chat's history, and keeps it complete while the chat is open. */
export function useChatHistory({ history, comments, dates, state: conversation }: ConversationView, chat: Chat): void {
  const reloads = useConversationState(conversation, (current) => current.reloads);
  const topicId = useStore(history.state, (state) => state.topicId);
  const postId = useStore(comments.state, (thread) => thread.postId);

  // What changes in a layout effect is drawn at once, and the next chat would be painted only after it.
  useEffect(
    () => () => {
      dates.clear();
      history.close();
    },
    [dates, history],
  );

  // The kind of a chat can change, or the user can join it. Then its history comes from another address.
  const road = `${chat.kind}:${publicHistoryHandle(chat) ?? ''}`;
  useLayoutEffect(() => history.load(), [history, road]);

  useEffect(() => {
    if (reloads === 0) return;
    history.load({ isRefresh: true });
    const { postId: openPostId } = comments.state.getState();
    if (openPostId) void comments.open(openPostId);
  }, [history, comments, reloads]);

  useEffect(() => {
    if (!isNumericId(history.chatId)) return;
    return watchForMissedMessages(history, comments, { topicId, parentMessageId: postId });
  }, [history, comments, topicId, postId, reloads]);
}

function watchForMissedMessages(history: ChatHistory, comments: CommentsThread, part: HistoryPart): () => void {
  const { chatId } = history;
  const { pages, messages } = part.parentMessageId ? comments : history;
  const recovery = createHistoryRecovery({
    newestKnownId: () => newestMessageId(messages()),
    canFetch: () => !document.hidden && navigator.onLine !== false,
    fetchPage: async (cursor) => {
      await history.waitForLatest();
      return fetchRecoveryPage(chatId, cursor, part);
    },
    takePage: (page, cursor) => {
      pages.notePage(page, cursor);
      showHistoryPage(chatId, part, page);
      if (!part.parentMessageId) history.noteAnswer(page);
    },
  });
  const { request, stop } = recovery;

  const isForThisPart = (hint: { chatId: string; parentMessageId: string; recipientId: string }) =>
    hint.chatId === chatId &&
    hint.parentMessageId === (part.parentMessageId ?? '') &&
    (!hint.recipientId || hint.recipientId === getSignedInUserId());
  const catchUp = () => {
    pages.doubtAll();
    request();
  };
  const timer = setInterval(request, RECOVERY_EVERY_MS);
  const socket = getSocket();
  const stops = [onReturn(request), onAppEvent('chat-message-hint', (hint) => isForThisPart(hint) && request())];
  socket.on('connect', catchUp);
  catchUp();

  return () => {
    stop();
    clearInterval(timer);
    for (const stopListening of stops) stopListening();
    socket.off('connect', catchUp);
  };
}
