/** Changes posts that are already loaded. The changes also stay when the user returns to the feed. */

import type { InfiniteData } from '@tanstack/react-query';
import { ownKey, queryClient } from '../core/api/query-client';
import { onAppEvent } from '../core/events';
import { transformPoll } from '../core/records/transform-poll';
import type { FeedPage, FeedPost } from './feed-api';

export const dropPost = (postId: string): void => changePosts((posts) => posts.filter(({ id }) => id !== postId));

// The user may also vote in the channel itself.
onAppEvent('chat-poll-voted', (vote) => {
  const poll = transformPoll(vote.poll);
  if (!poll) return;
  const withVote = (post: FeedPost): FeedPost =>
    post.message.poll?.id === poll.id ? { ...post, message: { ...post.message, poll } } : post;
  changePosts((posts) => posts.map(withVote));
});

function changePosts(change: (posts: FeedPost[]) => FeedPost[]): void {
  const feed = { queryKey: ownKey('feed') };
  const apply = () =>
    queryClient.setQueriesData<InfiniteData<FeedPage>>(
      feed,
      (data) => data && { ...data, pages: data.pages.map((page) => ({ ...page, posts: change(page.posts) })) },
    );
  apply();
  // A page that is still loading restores the old posts, so the change is applied again afterwards.
  const loads = queryClient
    .getQueryCache()
    .findAll(feed)
    .flatMap(({ promise }) => promise ?? []);
  if (loads.length > 0) void Promise.allSettled(loads).then(apply);
}
