import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query';
import { useCallback, useEffect, useState } from 'react';
import { ownKey } from '../../core/api/query-client';
import { findMessage } from '../../core/stores/chat-store';
import { onMessagesRemoved, type Removal } from '../../core/stores/removal-news';
import { afterRemoval } from '../../core/stores/remove-while';
import { isNumericId } from '../../core/text/ids';
import { type ChatMediaItem, type ChatMediaPage, getChatMedia } from './media-gallery-api';
import type { MediaGalleryKind } from './media-gallery-tabs';

/** The media of a chat, page by page. They are loaded again each time the tab opens. */
export function useChatMedia(chatId: string, kind: MediaGalleryKind) {
  const removals = useRemovals(chatId);
  return useInfiniteQuery({
    queryKey: ownKey('chat-media', chatId, kind),
    queryFn: ({ pageParam }) => getChatMedia(chatId, kind, pageParam),
    initialPageParam: undefined as number | undefined,
    getNextPageParam: ({ nextCursor }) => nextCursor,
    select: useCallback((data: MediaPages) => withoutRemoved(distinctPages(data), removals), [removals]),
    enabled: isNumericId(chatId),
    gcTime: 0,
    // Otherwise hundreds of pages could be requested again.
    staleTime: 'static',
    refetchOnReconnect: false,
    refetchOnWindowFocus: false,
  });
}

/** The messages that were deleted since the tab was opened. A page that is still loading may hold them, too. */
function useRemovals(chatId: string): readonly Removal[] {
  const [removals, setRemovals] = useState<readonly Removal[]>([]);
  useEffect(
    () =>
      onMessagesRemoved(async (removal) => {
        if (removal.chatId !== chatId) return;
        setRemovals((known) => [...known, removal]);
        // The service may keep what the user deletes here.
        await Promise.all(removal.messageIds?.map(afterRemoval) ?? []);
        const messageIds = removal.messageIds?.filter((id) => !findMessage(chatId, id));
        setRemovals((known) => known.map((other) => (other === removal ? { chatId, messageIds } : other)));
      }),
    [chatId],
  );
  return removals;
}

function withoutRemoved(pages: ChatMediaItem[][], removals: readonly Removal[]): ChatMediaItem[][] {
  const isLeft = ({ messageId = '' }: ChatMediaItem) =>
    removals.every(({ messageIds }) => messageIds !== undefined && !messageIds.includes(messageId));
  return pages.map((items) => items.filter(isLeft));
}

type MediaPages = InfiniteData<ChatMediaPage>;

/** Pages overlap when messages are sent or deleted between two requests. Each entry is shown once. */
export function distinctPages({ pages }: MediaPages): ChatMediaItem[][] {
  const seen = new Set<string>();
  return pages.map(({ items }) =>
    items.filter(({ kind, id }) => {
      const key = `${kind}:${id}`;
      return !seen.has(key) && seen.add(key);
    }),
  );
}
