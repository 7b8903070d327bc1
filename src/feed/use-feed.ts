import { useInfiniteQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { ownKey } from '../core/api/query-client';
import { type FeedPage, type FeedPost, fetchFeed } from './feed-api';
import type { FeedState } from './feed-state';

const KEPT_MS = 300_000;

/** The posts page by page. They stay as they are until somebody asks for others. */
export function useFeed({ filters, load }: FeedState) {
  const query = useInfiniteQuery({
    queryKey: ownKey('feed', load),
    queryFn: ({ pageParam, signal }) => fetchFeed(filters, pageParam, signal),
    initialPageParam: null as string | null,
    getNextPageParam: ({ hasMore, nextCursor }: FeedPage) => (hasMore ? nextCursor : null),
    staleTime: Infinity,
    gcTime: KEPT_MS,
    // Loaded pages are never asked for again: comparing hundreds of posts with themselves would only take time.
    structuralSharing: false,
  });
  const posts = useMemo(() => mergePosts(query.data?.pages ?? []), [query.data]);
  return { query, posts };
}

/** A post that comes again keeps its place and shows what is newest. */
export function mergePosts(pages: readonly FeedPage[]): FeedPost[] {
  const posts = new Map<string, FeedPost>();
  for (const post of pages.flatMap((page) => page.posts)) posts.set(post.id, post);
  return [...posts.values()];
}

/** The loaded posts in which a text occurs. */
export function searchPosts(posts: readonly FeedPost[], search: string): readonly FeedPost[] {
  const wanted = lower(search.trim());
  if (!wanted) return posts;
  return posts.filter(({ body, message, channel }) =>
    lower([body, message.text, message.caption ?? '', channel.title].join(' ')).includes(wanted),
  );
}

const lower = (text: string) => text.toLocaleLowerCase('ru-RU');
