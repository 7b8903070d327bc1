import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { ChatSearchHit } from '../../core/api/message-actions-api';
import { ownKey } from '../../core/api/query-client';
import type { Message } from '../../core/records/message';
import { fetchFullHistory } from '../export/export-history';
import { useFollowedCopies } from '../use-followed-copies';
import { textWith } from './search-snippet';

/** As many as the service finds in other chats. */
export const MOST_HITS = 100;
const NO_MESSAGES: readonly Message[] = [];

/**
 * Searches the whole history of a secret chat on this device. The service cannot read it, and must not learn what the user
 * searches there. The history is read once for all words, and forgotten when the search closes. While it is being
 * read, only the loaded messages are found.
 */
export function useSecretHits(chatId: string, words: string, loaded = NO_MESSAGES) {
  const queryKey = ownKey('secret-search', chatId);
  useFollowedCopies<Message>(chatId, queryKey, (_copy, message) => message);
  const {
    data: history = NO_MESSAGES,
    isLoading,
    isError,
  } = useQuery({
    queryKey,
    queryFn: async ({ signal }) => (await fetchFullHistory(chatId, () => signal.throwIfAborted())).messages,
    enabled: words !== '',
    gcTime: 0,
    refetchOnWindowFocus: false,
    structuralSharing: false,
  });
  const hits = useMemo(() => (words ? findHits([...history, ...loaded], words) : []), [history, loaded, words]);
  return { hits, isSearching: isLoading, isError };
}

/** The newest come first. A message that stands twice in the list counts as it stands there last. */
function findHits(messages: readonly Message[], words: string): ChatSearchHit[] {
  const needle = words.toLowerCase();
  return [...new Map(messages.map((message) => [message.id, message])).values()]
    .flatMap((message) => {
      const { id, author = null, rawTime: createdAt = null } = message;
      const text = textWith(needle, message);
      return text === undefined ? [] : [{ id, text, author, createdAt }];
    })
    .slice(-MOST_HITS)
    .reverse();
}
