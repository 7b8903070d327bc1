import { useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import type { ConversationView } from '../view/conversation-view';
import { nextChangeAt, visibleMessages } from '../view/message-groups';

const NO_MESSAGES: Message[] = [];
/** The longest delay that a timer accepts. */
const LONGEST_WAIT_MS = 2 ** 31 - 1;

/** The messages that the list shows now, and the time that was used to choose and date them. */
export function useShownMessages({ history, comments, dates }: ConversationView, chat: Chat) {
  const { messages: loaded = NO_MESSAGES } = chat;
  const topicId = useStore(history.state, (state) => state.topicId);
  const postId = useStore(comments.state, (state) => state.postId);
  const pickedIds = useStore(dates.state, ({ range, messageIds }) => range && messageIds);
  const [now, setNow] = useState(() => new Date());

  useEffect(() => {
    const wait = Math.min(nextChangeAt(loaded, now) - Date.now(), LONGEST_WAIT_MS);
    const timer = setTimeout(() => setNow(new Date()), Math.max(0, wait));
    return () => clearTimeout(timer);
  }, [loaded, now]);

  const messages = useMemo(
    () => visibleMessages(loaded, { postId, topicId, pickedIds }, now),
    [loaded, postId, topicId, pickedIds, now],
  );
  return { messages, now };
}
