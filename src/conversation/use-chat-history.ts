import { useEffect, useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import { publicHistoryHandle } from '../core/api/public-chats';
import type { Chat } from '../core/records/chat';
import { isNumericId } from '../core/text/ids';
import { watchForMissedMessages } from './history/missed-messages';
import { useConversationState } from './view/conversation-state';
import type { ConversationView } from './view/conversation-view';

/** Loads the open chat's history, and keeps it complete while the chat is open. */
export function useChatHistory(view: ConversationView, chat: Chat): void {
  const { history, comments, dates, state: conversation } = view;
  const reloads = useConversationState(conversation, (current) => current.reloads);
  const topicId = useStore(history.state, (state) => state.topicId);
  const postId = useStore(comments.state, (thread) => thread.postId);

  useEffect(() => history.followDraft(), [history]);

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
    return watchForMissedMessages(history, comments, { topicId, parentMessageId: postId }, () => isReaderAtEnd(view));
  }, [view, history, comments, topicId, postId, reloads]);
}

/** Whether nothing but the newest messages matters to the reader. */
function isReaderAtEnd({ scroller, dates, state }: ConversationView): boolean {
  const { selectedIds, isSearchOpen, editingMsg } = state.getState();
  const isElsewhere = dates.state.getState().range || selectedIds || isSearchOpen || editingMsg;
  return scroller.state.getState().isAtBottom && !isElsewhere;
}
