import { useMemo, useState } from 'react';
import type { Chat } from '../core/records/chat';
import { NO_LAST_MESSAGE } from '../core/records/read-last-message';
import { isSameData } from '../core/text/same-data';

/**
 * The open chat for the header and the composer, without the fields that change with every message. The object stays
 * the same until another field changes, so a new message renders neither of them again.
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
  ...NO_LAST_MESSAGE,
  lastMessageSupersedesId: undefined,
  draft: undefined,
  unread: 0,
  manualUnread: undefined,
  lastReadMessageId: undefined,
  peerReadUpToId: undefined,
});
