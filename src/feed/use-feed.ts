import { useInfiniteQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { ownKey } from '../core/api/query-client';
import { searchable } from '../core/text/searchable';
import { type FeedPage, type FeedPost, fetchFeed } from './feed-api';
import type { FeedState } from './feed-state';

const KEPT_MS = 300_000;

/** The loaded pages of posts. They change only when the user reloads the feed. */
export function useFeed({ filters, load }: FeedState) {
  const query = useInfiniteQuery({
    queryKey: ownKey('feed', load),
    queryFn: ({ pageParam, signal }) => fetchFeed(filters, pageParam, signal),
    initialPageParam: null as string | null,
    getNextPageParam: ({ hasMore, nextCursor }: FeedPage) => (hasMore ? nextCursor : null),
    staleTime: 'static',
    gcTime: KEPT_MS,
    // Loaded pages are never requested again. Comparing hundreds of posts would only cost time.
    structuralSharing: false,
  });
  const posts = useMemo(() => mergePosts(query.data?.pages ?? []), [query.data]);
  return { query, posts };
}

/** Merges the pages. A repeated post keeps its place and shows its newest version. */
export function mergePosts(pages: readonly FeedPage[]): FeedPost[] {
  const posts = new Map<string, FeedPost>();
  for (const post of pages.flatMap((page) => page.posts)) posts.set(post.id, post);
  return [...posts.values()];
}

/** The loaded posts in which a text occurs. */
export function searchPosts(posts: readonly FeedPost[], search: string): readonly FeedPost[] {
  const wanted = searchable(search.trim());
  if (!wanted) return posts;
  return posts.filter(({ body, message, channel }) =>
    searchable([body, message.text, message.caption ?? '', channel.title].join(' ')).includes(wanted),
  );
}
