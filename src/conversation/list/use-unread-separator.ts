import { useMemo, useState } from 'react';
import type { Chat } from '../../core/records/chat';
import { findUnreadSeparator } from '../view/message-groups';

/**
 * Where the messages begin that were unread when the chat was opened, and how many those were. The line stays there
 * while they are read; it only moves up when older unread ones load.
 */
export function useUnreadSeparator({ unread, lastReadMessageId, messages }: Chat) {
  const [opened] = useState({ unread, lastReadMessageId });
  const messageId = useMemo(() => findUnreadSeparator(opened, messages ?? []), [opened, messages]);
  return { messageId, count: opened.unread };
}
