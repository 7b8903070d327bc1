import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query';
import { ownKey } from '../../core/api/query-client';
import { isNumericId } from '../../core/text/ids';
import { type ChatMediaItem, type ChatMediaPage, getChatMedia } from './media-gallery-api';
import type { MediaGalleryKind } from './media-gallery-tabs';

/** The media of a chat, page by page. They are loaded again each time the tab opens. */
export const useChatMedia = (chatId: string, kind: MediaGalleryKind) =>
  useInfiniteQuery({
    queryKey: ownKey('chat-media', chatId, kind),
    queryFn: ({ pageParam }) => getChatMedia(chatId, kind, pageParam),
    initialPageParam: undefined as number | undefined,
    getNextPageParam: ({ nextCursor }) => nextCursor,
    select: distinctPages,
    enabled: isNumericId(chatId),
    gcTime: 0,
    // Otherwise hundreds of pages could be requested again.
    staleTime: 'static',
    refetchOnReconnect: false,
    refetchOnWindowFocus: false,
  });

/** Pages overlap when messages are sent or deleted between two requests. Each entry is shown once. */
export function distinctPages({ pages }: InfiniteData<ChatMediaPage>): ChatMediaItem[][] {
  const seen = new Set<string>();
  return pages.map(({ items }) =>
    items.filter(({ kind, id }) => {
      const key = `${kind}:${id}`;
      return !seen.has(key) && seen.add(key);
    }),
  );
}
