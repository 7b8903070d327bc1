import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import { ownKey, queryClient } from '../core/api/query-client';
import { type AppEvents, onAppEvent } from '../core/events';
import type { Message } from '../core/records/message';
import { transformPoll } from '../core/records/transform-poll';
import { type FeedPage, type FeedPost, fetchFeed } from './feed-api';
import type { FeedState } from './feed-state';

const KEPT_MS = 300_000;

const keyOf = (load: number) => ownKey('feed', load);

/** The posts page by page. They stay as they are until somebody asks for others. */
export function useFeed({ filters, load }: FeedState) {
  const query = useInfiniteQuery({
    queryKey: keyOf(load),
    queryFn: ({ pageParam, signal }) => fetchFeed(filters, pageParam, signal),
    initialPageParam: null as string | null,
    getNextPageParam: ({ hasMore, nextCursor }: FeedPage) => (hasMore ? nextCursor : null),
    staleTime: Infinity,
    gcTime: KEPT_MS,
    // Loaded pages are never asked for again: comparing hundreds of posts with themselves would only take time.
    structuralSharing: false,
  });
  useEffect(() => onAppEvent('chat-poll-voted', (vote) => keepVote(load, vote)), [load]);
  const posts = useMemo(() => mergePosts(query.data?.pages ?? []), [query.data]);
  return { query, posts };
}

/** Takes a post off the loaded pages. */
export const dropPost = (load: number, postId: string): void =>
  changePosts(load, (posts) => posts.filter(({ id }) => id !== postId));

/** A vote outlasts a visit to another screen: the next press would take it back otherwise. */
function keepVote(load: number, { messageId, poll }: AppEvents['chat-poll-voted']): void {
  const withVote = (message: Message) => ({ ...message, poll: transformPoll(poll) });
  changePosts(load, (posts) =>
    posts.map((post) => (post.message.id === messageId ? { ...post, message: withVote(post.message) } : post)),
  );
}

function changePosts(load: number, change: (posts: FeedPost[]) => FeedPost[]): void {
  queryClient.setQueryData<InfiniteData<FeedPage>>(
    keyOf(load),
    (data) => data && { ...data, pages: data.pages.map((page) => ({ ...page, posts: change(page.posts) })) },
  );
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
