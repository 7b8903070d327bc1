/*
 * Builds the feed anew on each request: it gathers the channel posts the user may see, drops
 * hidden and filtered ones, gives each post a numeric rank, sorts by it and cuts out one page. The
 * cursor holds the rank and id of the last post sent, so it makes sense only with the ranking mode
 * that produced it. Opening a post writes to its feedViews, which later affects both its reach and
 * the unread filter. Hiding writes a separate row that only the feed list looks at.
 */
import { isOpen, isVisible } from '../chats/access.ts';
import { badRequest, notFound } from '../http/api-error.ts';
import { readCount, readId } from '../http/read.ts';
import { messageFor } from '../messages/message-view.ts';
import type { Service } from '../service.ts';
import type { ChatRow, MessageRow, UserRow } from '../state/records.ts';
import { interestsOf, registerInterests } from './interests.ts';

const PAGE_SIZE = 20;
const MAX_PAGE_SIZE = 100;
const HOUR_MS = 3600_000;
const PERIOD_HOURS: Record<string, number> = { day: 24, week: 7 * 24, month: 30 * 24 };

interface Post {
  channel: ChatRow;
  message: MessageRow;
}

type Query = Record<string, string | undefined>;

/** Posts of public channels, chosen for one user. */
export function registerFeed(service: Service): void {
  // The key joins user id and post id, as in "7:42". The value is the time of hiding, but the feed
  // only asks whether the key exists.
  const hiddenPosts = service.state.table<string, string>('hiddenPosts');

  // Applies the same isPost test as the list, so a post that the feed could not show is reported
  // as not found. Filters and hiding play no part here: a hidden post can still be opened.
  const requirePost = (user: UserRow, id: unknown): MessageRow => {
    const message = service.chats.message(readId(id));
    const channel = message && service.chats.chat(message.chatId);
    if (!message || !channel || !isPost(channel, message, user)) throw notFound('Публикация не найдена');
    return message;
  };

  service.route('GET /feed', ({ user, query }) => {
    const limit = readCount(query.limit, PAGE_SIZE, MAX_PAGE_SIZE);
    const rank = rankingFor(service, user, query.mode);
    const accepts = filterFor(service, user, query);
    const after = readCursor(query.cursor);
    // Ranks are computed before the cursor is applied, because the cursor is compared by rank. The
    // id breaks ties, which gives the total order that isBehind relies on.
    const ranked = allPosts(service, user)
      .filter((post) => !hiddenPosts.has(`${user.id}:${post.message.id}`) && accepts(post))
      .map((post) => ({ ...post, rank: rank(post) }))
      .filter(({ rank: place, message }) => !after || isBehind([place, message.id], after))
      .sort((one, other) => other.rank - one.rank || other.message.id - one.message.id);
    // Posts up to the cursor are already gone, so each page starts at index 0. With a limit of 20
    // and 21 posts left, hasMore is true and the next cursor points at the 20th.
    const page = ranked.slice(0, limit);
    const last = page.at(-1);
    const hasMore = ranked.length > limit;
    return {
      posts: page.map((post) => postFor(service, user, post)),
      nextCursor: hasMore && last ? `${last.rank}_${last.message.id}` : null,
      hasMore,
    };
  });

  service.route('POST /feed/channel/:postId/open', ({ user, params }) => {
    const post = requirePost(user, params.postId);
    // Keyed by user, so opening a post again renews the time without raising its reach.
    post.feedViews = { ...post.feedViews, [user.id]: new Date().toISOString() };
    return {};
  });

  service.route('POST /feed/channel/:postId/hide', ({ user, params }) => {
    const post = requirePost(user, params.postId);
    hiddenPosts.set(`${user.id}:${post.id}`, new Date().toISOString());
    return {};
  });

  registerInterests(service);
}

/**
 * Shared by the list and requirePost, so both agree on what a post is. Replies, system messages
 * and messages with a scheduled time are left out.
 */
const isPost = (channel: ChatRow, message: MessageRow, user: UserRow) =>
  channel.type === 'channel' &&
  isOpen(channel) &&
  !message.system &&
  !message.parentMessageId &&
  !message.scheduledAt &&
  isVisible(message, user);

/**
 * The type is tested before the history is read, so the messages of other kinds of chats are not
 * scanned.
 */
const allPosts = (service: Service, user: UserRow): Post[] =>
  [...service.chats.all()].flatMap((channel) =>
    channel.type === 'channel'
      ? service.chats
          .history(channel.id)
          .filter((message) => isPost(channel, message, user))
          .map((message) => ({ channel, message }))
      : [],
  );

function filterFor(service: Service, user: UserRow, query: Query): (post: Post) => boolean {
  const hours = PERIOD_HOURS[query.period ?? ''];
  // ISO times in UTC sort as text in time order. Without a period the bound is an empty string,
  // which no time is less than, so posts of any age pass.
  const since = hours ? new Date(Date.now() - hours * HOUR_MS).toISOString() : '';
  const minSubscribers = readCount(query.minSubscribers, 0, Number.MAX_SAFE_INTEGER);
  const minReach = readCount(query.minReach, 0, Number.MAX_SAFE_INTEGER);
  // The "following" mode narrows the feed here. For the ranking it is an ordinary mode that sorts
  // by date.
  return ({ channel, message }) =>
    message.createdAt >= since &&
    service.chats.memberCount(channel.id) >= minSubscribers &&
    reachOf(message) >= minReach &&
    (query.mode !== 'following' || service.chats.member(channel.id, user.id) !== undefined) &&
    (query.unreadOnly !== 'true' || !hasSeen(message, user));
}

/** Posts with a greater rank come first. Equal ranks are ordered by id. */
function rankingFor(service: Service, user: UserRow, mode: string | undefined): (post: Post) => number {
  // Ten viewers and two reactions give 10 + 5 * 2 = 20.
  if (mode === 'popular') return ({ message }) => reachOf(message) + 5 * reactionsTo(message);
  if (mode !== 'forYou') return ({ message }) => Date.parse(message.createdAt);
  // Read once per request, outside the returned function, which runs for each post.
  const { topics } = interestsOf(service, user.id);
  return ({ channel, message }) => {
    // Stored topics are in lower case, so the text must be too. Matching is by substring: the
    // topic "art" also matches "party".
    const text = `${message.body} ${channel.title} ${channel.description}`.toLowerCase();
    const matches = topics.filter((topic) => text.includes(topic)).length;
    // A post that matches the user's interests counts as three days newer. A popular post counts as some hours newer.
    const hours = 72 * matches + 6 * Math.log2(1 + reachOf(message) + 5 * reactionsTo(message));
    // One matching topic and a reach of 7 without reactions give 72 + 6 * log2(8) = 90 hours.
    // Rounding keeps the rank a whole number, since readCursor accepts digits only.
    return Date.parse(message.createdAt) + Math.round(hours * HOUR_MS);
  };
}

const hasSeen = ({ views, feedViews }: MessageRow, { id }: UserRow) =>
  views?.[id] !== undefined || feedViews?.[id] !== undefined;

/**
 * Merging the keys counts a user once even if they appear in both records: users 1 and 2 in one
 * and 2 and 3 in the other give 3.
 */
const reachOf = ({ views, feedViews }: MessageRow) => Object.keys({ ...views, ...feedViews }).length;

/**
 * Counts reactions, not people: a user listed under two reactions adds two.
 */
const reactionsTo = ({ reactions }: MessageRow) =>
  Object.values(reactions).reduce((sum, userIds) => sum + userIds.length, 0);

type Place = readonly [rank: number, id: number];

/**
 * Must mirror the sort order of the feed. It is strict, so the cursor's own post is not repeated:
 * [50, 7] is behind [50, 9], but [50, 9] is not.
 */
const isBehind = ([rank, id]: Place, [otherRank, otherId]: Place) =>
  rank < otherRank || (rank === otherRank && id < otherId);

function readCursor(cursor: string | undefined): Place | undefined {
  if (cursor === undefined || cursor === '') return undefined;
  // "20_42" becomes [20, 42]. Text that does not match leaves both parts undefined and ends in a
  // bad request.
  const [, rank, id] = /^(\d{1,16})_(\d{1,16})$/.exec(cursor) ?? [];
  if (rank === undefined || id === undefined) throw badRequest('Неверная страница ленты');
  return [Number(rank), Number(id)];
}

function postFor(service: Service, user: UserRow, { channel, message }: Post) {
  const { title, login, avatar } = channel;
  return {
    id: message.id,
    chatId: channel.id,
    body: message.body,
    attachments: message.attachments,
    createdAt: message.createdAt,
    following: service.chats.member(channel.id, user.id) !== undefined,
    channel: { title, login, avatar },
    message: messageFor(service, user, message),
  };
}
