/** The requests for a channel's statistics, and the formats of their numbers and dates. */

import { apiClient } from '../../core/api/api-client';
import { momentFormat } from '../../core/stores/date-formats';
import { asRecord, recordsOf, toNumber, toText } from '../../core/text/values';
import { readShownName } from '../../core/text/shown-name';

export interface ChannelStatisticsReport {
  summary: { subscribers: number; posts: number; reactions: number; reactors: number };
  /**
   * One entry for each day the service sends; days are not filled in or sorted here.
   */
  joins: { day: string; count: number }[];
  geography: AudiencePlace[];
  /** Whether the user may see the IP addresses of subscribers. */
  canSeeIp: boolean;
  generatedAt?: string;
}

export interface AudiencePlace {
  /**
   * Empty when unknown, and the same holds for the city. Code that shows a place filters out empty
   * parts.
   */
  country: string;
  city: string;
  count: number;
}

export interface StatisticsPage<Entry> {
  items: readonly Entry[];
  /** The cursor of the next page; missing on the last page. */
  nextCursor?: string;
}

/** The requested page of a list. */
export interface PageRequest {
  /** The cursor of the page; missing for the first page. */
  before?: string;
  /**
   * Comes from the query that asks for the page, so that the request can be cancelled with it.
   */
  signal: AbortSignal;
}

export interface StatisticsPerson {
  userId: string;
  name: string;
  login?: string;
}

export interface StatisticsMemberEntry extends StatisticsPerson {
  /**
   * Identifies the entry in the list; the profile is opened by the separate userId.
   */
  id: string;
  joinedAt?: string;
  isSubscribed: boolean;
  country: string;
  city: string;
  ip?: string;
  /** When the location and the IP address were recorded. */
  locationAt?: string;
}

export interface StatisticsPostEntry {
  id: string;
  createdAt?: string;
  text: string;
  mediaCount: number;
  views: number;
  feedViews: number;
  readReach: number;
  reactions: number;
}

export interface PostAudienceEntry extends StatisticsPerson {
  /**
   * Text to show as it is, unlike the numeric count of the same name in StatisticsPostEntry.
   */
  reactions: string;
  openedInFeed: boolean;
  at?: string;
}

/** The people who have seen a post, or those who have reacted to it. */
export interface AudienceTarget {
  id: string;
  kind: 'views' | 'reactions';
}

/** `days` is the length of the period; 0 means all time. */
export async function getChannelStatistics(
  chatId: string,
  days: number,
  signal: AbortSignal,
): Promise<ChannelStatisticsReport> {
  // The empty path addresses the report itself; the lists add their own path to the same base.
  const { summary, joins, geography, canSeeIp, generatedAt } = await get(chatId, '', { days }, signal);
  const { subscribers, posts, reactions, reactors } = asRecord(summary);
  // Each field is converted separately, so the rest of the program gets the declared types. The
  // permission is granted only by a literal true: a missing field or the text "true" leaves the IP
  // addresses hidden.
  return {
    summary: {
      subscribers: toNumber(subscribers),
      posts: toNumber(posts),
      reactions: toNumber(reactions),
      reactors: toNumber(reactors),
    },
    joins: recordsOf(joins).map(({ day, count }) => ({ day: toText(day) ?? '', count: toNumber(count) })),
    geography: recordsOf(geography).map((place) => ({ ...readPlace(place), count: toNumber(place.count) })),
    canSeeIp: canSeeIp === true,
    generatedAt: toText(generatedAt),
  };
}

export const getChannelStatisticsMembers = (chatId: string, days: number, page: PageRequest) =>
  getPage(chatId, '/members', { days }, page, readMember);

export const getChannelStatisticsPosts = (chatId: string, days: number, page: PageRequest) =>
  getPage(chatId, '/posts', { days }, page, readPost);

/**
 * No period is sent, so an audience does not depend on the chosen days. The id becomes part of the
 * path and has to be encoded here, because get appends the path unchanged.
 */
export const getPostAudience = (chatId: string, { id, kind }: AudienceTarget, page: PageRequest) =>
  getPage(chatId, `/posts/${encodeURIComponent(id)}/audience`, { kind }, page, readAudienceEntry);

/**
 * A missing number is shown as 0.
 */
export const formatStatNumber = (value: number | undefined): string => (value ?? 0).toLocaleString('ru-RU');

const DATE_TIME = momentFormat({ dateStyle: 'medium', timeStyle: 'short' });

/**
 * Missing, empty and unreadable dates all give the same fallback phrase, so callers can pass
 * optional fields without a check.
 */
export function formatStatDateTime(value: string | undefined): string {
  // An unreadable text still makes a Date object, but its time is NaN, which the next line tests
  // before formatting.
  const time = value ? new Date(value) : undefined;
  return time && !Number.isNaN(time.getTime()) ? DATE_TIME.format(time) : 'Нет данных';
}

/**
 * The values are unknown on purpose of typing: each must pass through a converter or a comparison
 * before it fits an entry.
 */
type ServerRecord = Record<string, unknown>;
type Params = Record<string, string | number | undefined>;

/**
 * Encodes the chat id but not the path, which must start with a slash unless it is empty.
 */
const get = async (chatId: string, path: string, params: Params, signal: AbortSignal): Promise<ServerRecord> =>
  asRecord((await apiClient.get(`/channels/${encodeURIComponent(chatId)}/statistics${path}`, { params, signal })).data);

/**
 * Shared by the three lists, which differ only in path, parameters and the reader that turns one
 * record into an entry.
 */
async function getPage<Entry>(
  chatId: string,
  path: string,
  params: Params,
  { before, signal }: PageRequest,
  read: (record: ServerRecord) => Entry,
): Promise<StatisticsPage<Entry>> {
  const { items, nextCursor } = await get(chatId, path, { ...params, before }, signal);
  // An empty cursor becomes undefined, which the query takes as the end of the list. Kept as an
  // empty text, it would count as one more page.
  return { items: recordsOf(items).map(read), nextCursor: toText(nextCursor) || undefined };
}

/**
 * An unknown name becomes empty text, for which the person button shows "?" as the initial. An
 * empty login becomes undefined.
 */
const readPerson = (record: ServerRecord): StatisticsPerson => ({
  userId: toText(record.userId) ?? '',
  name: readShownName(record.name) ?? '',
  login: toText(record.login) || undefined,
});

/**
 * Shared by the geography of the report and the members, so both mark an unknown place in the same
 * way.
 */
const readPlace = ({ country, city }: ServerRecord) => ({ country: toText(country) ?? '', city: toText(city) ?? '' });

/**
 * Any status other than "active", including a missing one, counts as not subscribed.
 */
const readMember = (record: ServerRecord): StatisticsMemberEntry => ({
  ...readPerson(record),
  ...readPlace(record),
  id: toText(record.id) ?? '',
  joinedAt: toText(record.joinedAt),
  isSubscribed: record.status === 'active',
  ip: toText(record.ip),
  locationAt: toText(record.locationAt),
});

const readPost = (record: ServerRecord): StatisticsPostEntry => ({
  id: toText(record.id) ?? '',
  createdAt: toText(record.createdAt),
  text: toText(record.text) ?? '',
  mediaCount: toNumber(record.mediaCount),
  views: toNumber(record.views),
  feedViews: toNumber(record.feedViews),
  readReach: toNumber(record.readReach),
  reactions: toNumber(record.reactions),
});

/**
 * As with the IP permission, only a literal true counts as opened in the feed.
 */
const readAudienceEntry = (record: ServerRecord): PostAudienceEntry => ({
  ...readPerson(record),
  reactions: toText(record.reactions) ?? '',
  openedInFeed: record.openedInFeed === true,
  at: toText(record.at),
});
