/*
 * Chooses the messages to show from the loaded ones, by open post, topic, picked dates and the
 * current time. The same `now` is returned, so that the caller can date them by the moment that
 * chose them.
 */
import { useCallback, useMemo } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { useNow } from '../../ui/hooks/use-now';
import type { ConversationView } from '../view/conversation-view';
import { nextChangeAt, visibleMessages } from '../view/message-groups';

/**
 * Shared, because a new empty array at each rendering would defeat the memos below.
 */
const NO_MESSAGES: Message[] = [];

/** The messages that the list shows now, and the time that was used to choose and date them. */
export function useShownMessages({ history, comments, dates }: ConversationView, chat: Chat) {
  const { messages: loaded = NO_MESSAGES } = chat;
  const topicId = useStore(history.state, (state) => state.topicId);
  const postId = useStore(comments.state, (state) => state.postId);
  // Null without a range, which differs from a range whose list of ids is empty.
  const pickedIds = useStore(dates.state, ({ range, messageIds }) => range && messageIds);
  const now = useNow(useCallback((time) => nextChangeAt(loaded, time), [loaded]));
  const messages = useMemo(
    () => visibleMessages(loaded, { postId, topicId, pickedIds }, now),
    [loaded, postId, topicId, pickedIds, now],
  );
  return { messages, now };
}
