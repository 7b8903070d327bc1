import { useState } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../core/records/chat';
import type { ChatHistory } from './chat-history';
import { findUnreadSeparator } from './message-groups';

/** Where the messages begin that were unread when the chat was opened; the line stays there while they are read. */
export function useUnreadSeparator(history: ChatHistory, chat: Chat): { messageId: string | null; count: number } {
  const historyReady = useStore(history.state, (state) => state.historyReady);
  const [opened] = useState(() => ({ unread: chat.unread, lastReadMessageId: chat.lastReadMessageId }));
  const [decided, setDecided] = useState<{ messageId: string | null } | null>(null);
  // Messages from the cache may end before the first unread one.
  const messageId = decided ? decided.messageId : findUnreadSeparator(opened, chat.messages ?? []);
  if (!decided && historyReady) setDecided({ messageId });
  return { messageId, count: chat.unread || opened.unread };
}
