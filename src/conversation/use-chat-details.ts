import { useMemo, useState } from 'react';
import type { Chat } from '../core/records/chat';
import { isSameData } from '../core/text/same-data';

/**
 * What the header and the composer know of the open chat: its record without all that comes and goes with messages. It
 * stays the same until something else changes, so that a message draws neither of them anew.
 */
export function useChatDetails(chat: Chat): Chat {
  const next = useMemo(() => withoutNews(chat), [chat]);
  const [details, setDetails] = useState(next);
  if (isSameData(details, next)) return details;
  setDetails(next);
  return next;
}

const withoutNews = (chat: Chat): Chat => ({
  ...chat,
  messages: undefined,
  preview: '',
  time: '',
  lastMessageId: undefined,
  lastMessageAt: undefined,
  lastMessageFrom: undefined,
  lastMessageSenderId: undefined,
  lastMessageStatus: undefined,
  lastMessageSupersedesId: undefined,
  draft: undefined,
  unread: 0,
  manualUnread: undefined,
  lastReadMessageId: undefined,
  peerReadUpToId: undefined,
});
