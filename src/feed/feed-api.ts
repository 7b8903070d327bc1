/*
 * Talks to the service about the feed and turns its loosely typed replies into the records that
 * the rest of the feed uses. A page of posts is read field by field, with fallbacks for absent
 * values, and each post gets a message in the form that chats show. Interests are read and stored
 * through one shared reader, which can tell a reply without interests from an empty list.
 */
import { apiClient } from '../core/api/api-client';
import { required } from '../core/api/reply-body';
import { READ_LATEST, SAVE_LIMIT_MS } from '../core/api/save-over';
import type { Message } from '../core/records/message';
import { transformMessage } from '../core/records/transform-message';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { readShownName } from '../core/text/shown-name';
import { asRecord, recordsOf, toText } from '../core/text/values';
import type { FeedFilters } from './feed-filters';

const PAGE_SIZE = 20;

/** A post of a public channel. */
export interface FeedPost {
  id: string;
  chatId: string;
  body: string;
  createdAt: string;
  /** Whether the user has subscribed to the channel. */
  following: boolean;
  channel: { title: string; login: string; avatar: string | null };
  /** The post in the form that chats show. */
  message: Message;
}

export interface FeedPage {
  posts: FeedPost[];
  /**
   * The cursor to pass to the next `fetchFeed`, or null if the reply had none.
   */
  nextCursor: string | null;
  hasMore: boolean;
}

export interface FeedInterests {
  topics: string[];
  /** Whether the service may also use age and location for its selection. */
  demographicsEnabled: boolean;
}

export async function fetchFeed(filters: FeedFilters, cursor: string | null, signal?: AbortSignal): Promise<FeedPage> {
  // Read before the request, so the posts are prepared for the user who asked, even if the account
  // changes while the reply is on its way.
  const userId = getSignedInUserId();
  const { data } = await apiClient.get('/feed', { params: { ...filters, cursor, limit: PAGE_SIZE }, signal });
  const { posts, nextCursor, hasMore } = asRecord(data);
  // An empty cursor becomes null as well. If the reply has no boolean `hasMore`, the cursor
  // decides: "abc" means that more posts follow, null means the end.
  const next = toText(nextCursor) || null;
  return {
    posts: recordsOf(posts).map((post) => readPost(post, userId)),
    nextCursor: next,
    hasMore: typeof hasMore === 'boolean' ? hasMore : next !== null,
  };
}

/** Tells the service that the user has taken a closer look at the post. */
export const markFeedPostOpened = (postId: string): Promise<unknown> => apiClient.post(`${postPath(postId)}/open`);

export const hideFeedPost = (postId: string): Promise<unknown> => apiClient.post(`${postPath(postId)}/hide`);

export async function getFeedInterests(signal?: AbortSignal): Promise<FeedInterests> {
  const { data } = await apiClient.get('/feed/interests', { ...READ_LATEST, signal });
  return required(readInterests(data));
}

/**
 * Returns the interests as the service reports them after the save, which may differ from those
 * sent.
 */
export async function putFeedInterests(interests: FeedInterests): Promise<FeedInterests> {
  const { data } = await apiClient.put('/feed/interests', interests, { timeout: SAVE_LIMIT_MS });
  // A reply with neither field still counts as a success, and the sent interests are then taken as
  // stored.
  return readInterests(data) ?? interests;
}

/**
 * Encoding keeps the id within one path segment: "a/b" becomes "a%2Fb".
 */
const postPath = (id: string) => `/feed/channel/${encodeURIComponent(id)}`;

function readInterests(value: unknown): FeedInterests | undefined {
  const { topics, demographicsEnabled } = asRecord(value);
  // `{}` gives undefined, while `{ topics: [] }` is a valid answer with no topics. If only the
  // topics are present, `demographicsEnabled` becomes true, since only an explicit `false` turns
  // it off.
  if (topics === undefined && demographicsEnabled === undefined) return undefined;
  return {
    topics: Array.isArray(topics) ? topics.map(toText).filter((topic) => topic !== undefined) : [],
    demographicsEnabled: demographicsEnabled !== false,
  };
}

/**
 * Absent texts become empty strings, so a post without an id gets the id ''. `following` needs
 * exactly `true`. If the reply has no message, one is built from the post's own fields.
 */
function readPost(post: Record<string, unknown>, userId: string | null): FeedPost {
  const { id, chatId, body, createdAt, message } = post;
  const channel = asRecord(post.channel);
  return {
    id: toText(id) ?? '',
    chatId: toText(chatId) ?? '',
    body: toText(body) ?? '',
    createdAt: toText(createdAt) ?? '',
    following: post.following === true,
    channel: {
      title: readShownName(channel.title) ?? '',
      login: toText(channel.login) ?? '',
      avatar: toText(channel.avatar) || null,
    },
    message: transformMessage(message ?? { id, chatId, body, createdAt, attachments: attachmentsOf(post) }, userId),
  };
}

function attachmentsOf({ attachments, mediaKind, mediaUrl }: Record<string, unknown>): unknown {
  // An empty `attachments` list still wins, because `??` passes over only null and undefined.
  // Without a list, a `mediaUrl` becomes a list of one, and no media at all gives an empty list.
  return attachments ?? (mediaUrl ? [{ kind: mediaKind, url: mediaUrl }] : []);
}
