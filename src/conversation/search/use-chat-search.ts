import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { type ChatSearchHit, searchInChat } from '../../core/api/message-actions-api';
import { ownKey } from '../../core/api/query-client';
import type { Message } from '../../core/records/message';
import { useChat } from '../../core/stores/chat-store';
import { isNumericId } from '../../core/text/ids';
import { useSettledValue } from '../../ui/hooks/use-settled-value';
import { useFollowedCopies } from '../use-followed-copies';
import { endJump, jumpToMessage, scrollToLoadedMessage } from '../scroll/jump-to-message';
import { useConversationState } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import { textWith } from './search-snippet';
import { useSecretHits } from './use-secret-hits';

const MIN_LENGTH = 2;
const TYPING_PAUSE_MS = 400;
const NO_HITS: readonly ChatSearchHit[] = [];

/** Searches while the user types: at once among the loaded messages, and after a short pause in the whole history. */
export function useChatSearch(view: ConversationView) {
  const { chatId } = view;
  const { kind, messages } = useChat(chatId) ?? {};
  const words = useConversationState(view.state, ({ searchQuery }) => searchQuery.trim().normalize());
  const postId = useStore(view.comments.state, (thread) => thread.postId);
  const wanted = words.length >= MIN_LENGTH && isNumericId(chatId) ? words : '';
  const isSecret = kind === 'secret';
  const found = useHits(chatId, isSecret ? '' : wanted);
  const foundHere = useSecretHits(chatId, isSecret ? wanted : '', messages);
  const { hits, isSearching, isError } = isSecret ? foundHere : found;

  const localMatches = useMemo(() => findLocally(messages ?? [], words, postId), [messages, words, postId]);
  const resultIds = useMemo(() => (hits.length > 0 ? hits.map(({ id }) => id) : localMatches), [hits, localMatches]);

  // The id of the active result, since its position changes when more results arrive. Only other words reset it.
  const [active, setActive] = useState({ words, id: localMatches[0] });
  if (active.words !== words) setActive({ words, id: localMatches[0] });
  const showFirst = useEffectEvent((isWanted: () => boolean) => {
    if (!active.id) return;
    endJump(view);
    void scrollToLoadedMessage(view, active.id, isWanted);
  });
  useEffect(() => {
    let isCurrent = true;
    showFirst(() => isCurrent);
    return () => {
      isCurrent = false;
    };
  }, [words]);

  const activeIndex = active.id ? resultIds.indexOf(active.id) : -1;
  const show = (messageId: string) => {
    setActive({ words, id: messageId });
    void jumpToMessage(view, messageId);
  };
  /** Goes to the next result (1) or the previous one (-1). After the last result comes the first. */
  const navigate = (step: 1 | -1) => {
    const start = activeIndex < 0 && step === -1 ? 0 : activeIndex;
    const next = resultIds.at((start + step) % resultIds.length);
    if (next) show(next);
  };

  return {
    words,
    hits,
    localMatches,
    count: resultIds.length,
    activeIndex: Math.max(0, activeIndex),
    isSearching,
    /** True when the search has ended without results. */
    isMissing: words.length >= MIN_LENGTH && !isSearching && resultIds.length === 0,
    /** True when only the loaded messages could be searched. */
    isError,
    navigate,
    show,
  };
}

/**
 * The results of the service. The request is sent when the user stops typing. Results for other words are never shown.
 */
function useHits(chatId: string, words: string) {
  const settled = useSettledValue(words, TYPING_PAUSE_MS);
  const isSettled = settled === words;
  const queryKey = ownKey('chat-search', chatId, settled);
  useFollowedCopies<ChatSearchHit>(chatId, queryKey, (hit, { text }) => ({ ...hit, text }));
  const query = useQuery({
    queryKey,
    queryFn: () => searchInChat(chatId, settled),
    enabled: settled !== '' && isSettled,
    gcTime: 0,
    refetchOnWindowFocus: false,
  });
  const isSearching = words !== '' && (!isSettled || query.isFetching);
  return { hits: (words !== '' && isSettled && query.data) || NO_HITS, isSearching, isError: query.isError };
}

/** The loaded messages with these words, newest first like the results of the service. */
function findLocally(messages: readonly Message[], words: string, postId: string | null): string[] {
  const needle = words.toLowerCase();
  if (!needle) return [];
  return messages
    .filter((message) => (message.parentMessageId ?? null) === postId && textWith(needle, message) !== undefined)
    .map(({ id }) => id)
    .reverse();
}
