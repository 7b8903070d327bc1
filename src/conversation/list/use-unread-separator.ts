import { useEffect, useMemo, useState } from 'react';
import { hasFreshChats, onChatsLoaded } from '../../core/realtime/chat-list-loader';
import type { Chat } from '../../core/records/chat';
import { findUnreadSeparator } from '../view/message-groups';

/**
 * Where the messages begin that were unread when the chat was opened, and how many those were. The line stays there
 * while they are read; it only moves up when older unread ones load.
 */
export function useUnreadSeparator({ id, unread, lastReadMessageId, messages }: Chat) {
  const [opened, setOpened] = useState({ unread, lastReadMessageId });

  // A chat that the address opens stands there before the service has told what is new in it.
  useEffect(() => {
    if (hasFreshChats()) return;
    const stop = onChatsLoaded((chats) => {
      stop();
      const chat = chats.find((fresh) => fresh.id === id);
      if (chat?.unread) setOpened({ unread: chat.unread, lastReadMessageId: chat.lastReadMessageId });
    });
    return stop;
  }, [id]);

  const messageId = useMemo(() => findUnreadSeparator(opened, messages ?? []), [opened, messages]);
  return { messageId, count: opened.unread };
}
