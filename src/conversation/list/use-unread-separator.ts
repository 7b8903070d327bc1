import { useEffect, useMemo, useState } from 'react';
import { hasFreshChats, onChatsLoaded } from '../../core/realtime/chat-list-loader';
import type { Chat } from '../../core/records/chat';
import { seenAhead } from '../../core/stores/seen-ahead';
import type { Stretch } from '../history/loaded-stretches';
import { findUnreadSeparator } from '../view/message-groups';

/**
 * Where the unread messages began when the chat was opened, and how many there were. The line stays there while the
 * user reads. There is no line until the first unread message has loaded.
 */
export function useUnreadSeparator({ id, unread, lastReadMessageId, messages }: Chat, stretches: readonly Stretch[]) {
  const [opened, setOpened] = useState({ unread, lastReadMessageId });
  const [seen] = useState(() => new Set(seenAhead(id)));

  // A chat can open from the page's address before the service has told its unread messages.
  useEffect(() => {
    if (hasFreshChats()) return;
    const stop = onChatsLoaded((chats) => {
      stop();
      const chat = chats.find((fresh) => fresh.id === id);
      if (chat?.unread) setOpened({ unread: chat.unread, lastReadMessageId: chat.lastReadMessageId });
    });
    return stop;
  }, [id]);

  const messageId = useMemo(() => {
    const unseen = messages?.filter((message) => !seen.has(message.id)) ?? [];
    const firstId = findUnreadSeparator(opened, unseen);
    const mayMissEarlier = stretches.some(({ oldestId, cursor }) => oldestId === firstId && cursor !== null);
    return mayMissEarlier ? null : firstId;
  }, [opened, seen, messages, stretches]);
  return { messageId, count: opened.unread };
}
