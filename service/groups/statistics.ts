/*
 * Works out the statistics of a channel on each request from its members, departures and message
 * history, and stores nothing. The routes share requireChannel, which admits only managers and
 * only channels. Lists are built in full, with entries for missing users dropped, before page cuts
 * them, so pages are not left short. The period limits posts and joins, while the subscriber count
 * and the geography describe the present members.
 */
import { requireManager, requireMessage } from '../chats/access.ts';
import { departures } from './departures.ts';
import { readTime } from '../chats/read-marks.ts';
import { forbidden, notFound } from '../http/api-error.ts';
import { readCount, readId } from '../http/read.ts';
import type { Call, Service } from '../service.ts';
import type { ChatRow, MessageRow } from '../state/records.ts';

const PAGE_SIZE = 30;

/** The statistics of a channel for its owner and admins. */
export function registerStatistics(service: Service): void {
  const { chats } = service;

  const requireChannel = ({ user, params }: Call): ChatRow => {
    const { chat } = requireManager(service, user, params.chatId);
    if (chat.type !== 'channel') throw forbidden('Статистика есть только у каналов');
    return chat;
  };

  /** All users who have joined, including those who have left again. The newest come first. */
  const joinsOf = (chat: ChatRow, since: string) => {
    const present = chats.membersOf(chat.id).filter((member) => member.type === 'user');
    // A departure row outlives a return, so users who are members again are skipped. Otherwise
    // they would be listed twice, once as active and once as left.
    const gone = departures(service, chat.id).filter((one) => !chats.member(chat.id, one.userId));
    return [
      ...present.map((member) => ({ ...member, status: 'active' })),
      ...gone.map((one) => ({ ...one, status: 'left' })),
    ]
      .filter((one) => one.joinedAt >= since)
      .sort((a, b) => b.joinedAt.localeCompare(a.joinedAt));
  };

  service.route('GET /channels/:chatId/statistics', (call) => {
    const chat = requireChannel(call);
    const since = startOf(call);
    const posts = chats.history(chat.id).filter((post) => !post.system && post.createdAt >= since);
    // A set of user ids: someone who reacted to five posts counts once here, but at least five
    // times in the sum of reactions.
    const reactors = new Set(posts.flatMap((post) => Object.values(post.reactions).flat()));
    const joins = countBy(joinsOf(chat, since).map((one) => dayOf(one.joinedAt)));
    // Country and city are joined into one key so that countBy can count the pairs, and are split
    // again below. People without a country are left out, and a missing city becomes an empty
    // string.
    const places = chats.membersOf(chat.id).flatMap((member) => {
      const person = member.type === 'user' && service.users.get(member.userId);
      return person && person.country ? [`${person.country}\n${person.city ?? ''}`] : [];
    });
    return {
      summary: {
        subscribers: chats.memberCount(chat.id),
        posts: posts.length,
        reactions: posts.reduce((sum, post) => sum + reactionCount(post), 0),
        reactors: reactors.size,
      },
      joins: [...joins].map(([day, count]) => ({ day, count })).sort((a, b) => a.day.localeCompare(b.day)),
      geography: [...countBy(places)].map(([place, count]) => {
        const [country, city] = place.split('\n');
        return { country, city, count };
      }),
      canSeeIp: false,
      generatedAt: new Date().toISOString(),
    };
  });

  service.route('GET /channels/:chatId/statistics/members', (call) => {
    const joins = joinsOf(requireChannel(call), startOf(call)).flatMap(({ userId, joinedAt, status }) => {
      const person = service.users.get(userId);
      if (!person) return [];
      const { username: name, login, country, city } = person;
      return [{ id: userId, userId, name, login, joinedAt, status, country, city }];
    });
    return page(joins, call);
  });

  service.route('GET /channels/:chatId/statistics/posts', (call) => {
    const chat = requireChannel(call);
    const since = startOf(call);
    const members = chats.membersOf(chat.id);
    const posts = chats.history(chat.id).filter((post) => !post.system && post.createdAt >= since);
    // Reversed before paging, so the first page holds the end of the history.
    const { items, nextCursor } = page(posts.toReversed(), call);
    // The three audience figures are independent, and one user can be in each of them. For
    // readReach, a member whose shownReadId is 40 has reached posts 38 and 40 but not 41. The
    // sender is not counted.
    return {
      items: items.map((post) => ({
        id: post.id,
        createdAt: post.createdAt,
        text: post.body,
        mediaCount: post.attachments.length,
        views: Object.keys(post.views ?? {}).length,
        feedViews: Object.keys(post.feedViews ?? {}).length,
        readReach: members.filter((member) => member.userId !== post.senderId && member.shownReadId >= post.id).length,
        reactions: reactionCount(post),
      })),
      nextCursor,
    };
  });

  service.route('GET /channels/:chatId/statistics/posts/:postId/audience', (call) => {
    const chat = requireChannel(call);
    const { message: post } = requireMessage(service, call.user, call.params.postId);
    // The post is looked up by its own id, so it must be tied to the channel in the path.
    // Otherwise the rights to one channel would open the audience of a post elsewhere.
    if (post.chatId !== chat.id) throw notFound('Публикация не найдена');
    // A kind other than "reactions" gives the viewers.
    const entries = call.query.kind === 'reactions' ? reactorsOf(post) : viewersOf(service, post);
    const audience = entries.flatMap((entry) => {
      const person = service.users.get(entry.userId);
      return person ? [{ ...entry, name: person.username, login: person.login }] : [];
    });
    return page(audience, call);
  });
}

/**
 * Turns the record of reactions with their users into a list of users with their reactions. If A
 * has users 1 and 2 and B has user 1, the result is "A B" for user 1 and "A" for user 2.
 */
function reactorsOf({ reactions, reactedAt }: MessageRow) {
  const given = new Map<number, string[]>();
  for (const [reaction, userIds] of Object.entries(reactions)) {
    for (const userId of userIds) given.set(userId, [...(given.get(userId) ?? []), reaction]);
  }
  return [...given].map(([userId, emoji]) => ({ userId, reactions: emoji.join(' '), at: reactedAt?.[userId] }));
}

/** Contains only users who let others see what they have read. */
function viewersOf(service: Service, post: MessageRow) {
  // Later keys win, so a user who saw the post both in the feed and in the channel gets the time
  // from the channel. The flag openedInFeed is true only for those with no view in the channel.
  const seen = { ...post.feedViews, ...post.views };
  return Object.entries(seen).flatMap(([id, at]) => {
    const userId = Number(id);
    const member = service.chats.member(post.chatId, userId);
    // People who have left the channel are skipped too, so this list can be shorter than the view
    // counts of the post.
    if (!member || !readTime(member, post)) return [];
    return [{ userId, at, openedInFeed: post.views?.[userId] === undefined }];
  });
}

const reactionCount = ({ reactions }: MessageRow) =>
  Object.values(reactions).reduce((sum, userIds) => sum + userIds.length, 0);

/** The start of a period that ends today. 0 days mean all time. */
function startOf({ query }: Call): string {
  const days = readCount(query.days, 0, 36_500);
  // An empty string is not greater than any ISO time, so the comparisons with it let everything
  // through.
  if (!days) return '';
  const start = new Date();
  // Today is one of the days: 7 days on the 14th start on the 8th. On the 3rd the result is below
  // 1, and setDate moves into the previous month.
  start.setDate(start.getDate() - days + 1);
  // Local midnight, to match dayOf, which also uses local time. A bound in UTC could split the
  // first day.
  start.setHours(0, 0, 0, 0);
  return start.toISOString();
}

/** The day in the time zone of the service, such as "2026-06-14". */
const dayOf = (time: string): string => new Date(time).toLocaleDateString('sv-SE');

function countBy(keys: string[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1);
  return counts;
}

/**
 * The cursor is an offset into the list, not an id. With 65 items, the pages start at 0, 30 and
 * 60, and the last has a null cursor. Exactly 30 items make one page, also with null.
 */
function page<Item>(items: Item[], { query }: Call): { items: Item[]; nextCursor: string | null } {
  const start = readId(query.before) ?? 0;
  const end = start + PAGE_SIZE;
  return { items: items.slice(start, end), nextCursor: end < items.length ? String(end) : null };
}
