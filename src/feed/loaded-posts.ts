/** Changes posts that are already loaded. The changes also stay when the user returns to the feed. */

import type { InfiniteData } from '@tanstack/react-query';
import { ownKey, queryClient } from '../core/api/query-client';
import { onAppEvent } from '../core/events';
import { followMessages, withNews } from '../core/realtime/message-copies';
import { addSocketHandlers, SOCKET_EVENTS } from '../core/realtime/realtime-sync';
import type { Message } from '../core/records/message';
import { readOwnVotes, transformPoll } from '../core/records/transform-poll';
import { findChat } from '../core/stores/chat-store';
import { asRecord } from '../core/text/values';
import type { FeedPage, FeedPost } from './feed-api';

export const dropPost = (postId: string): void => changePosts((posts) => posts.filter(({ id }) => id !== postId));

// The user may also vote in the channel itself, or on another device.
onAppEvent('chat-poll-voted', takeVotes);
addSocketHandlers({ [SOCKET_EVENTS.POLL_UPDATE_EVENT]: (event) => takeVotes(asRecord(event)) });

// A channel that the user has just left is gone from the list, but its posts can still be read.
followMessages((news) => {
  const { chatId } = news;
  if (findChat(chatId)?.kind !== 'channel') return;
  changePosts((posts) =>
    posts.flatMap((post) => (post.chatId === chatId ? withNews([post], news, withMessage) : post)),
  );
});

const withMessage = (post: FeedPost, message: Message): FeedPost => ({ ...post, body: message.text, message });

function takeVotes({ poll: record }: { poll?: unknown }): void {
  const poll = transformPoll(record);
  if (!poll) return;
  const withVotes = (post: FeedPost): FeedPost => {
    const known = post.message.poll;
    if (known?.id !== poll.id) return post;
    const myOptionIds = readOwnVotes(asRecord(record)) ?? known.myOptionIds;
    return { ...post, message: { ...post.message, poll: { ...poll, myOptionIds } } };
  };
  changePosts((posts) => posts.map(withVotes));
}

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
