/*
 * Patches the cached result of one query whenever news comes about messages of its chat. The
 * effect subscribes once, and the effect event lets that one subscription use the chat, key and
 * `correct` of the latest render.
 */
import { useEffect, useEffectEvent } from 'react';
import { queryClient } from '../core/api/query-client';
import { followMessages, type MessageNews, withNews } from '../core/realtime/message-copies';
import type { Message } from '../core/records/message';

/** Corrects and removes the messages of a query together with those of their chat. */
export function useFollowedCopies<Copy extends { id: string }>(
  chatId: string,
  queryKey: readonly unknown[],
  correct: (copy: Copy, message: Message) => Copy,
): void {
  const follow = useEffectEvent((news: MessageNews) => {
    if (news.chatId !== chatId) return;
    // A query without data yet stays that way, since returning undefined writes nothing.
    queryClient.setQueryData<Copy[]>(queryKey, (copies) => copies && withNews(copies, news, correct));
  });
  useEffect(() => followMessages((news) => follow(news)), []);
}
