/*
 * Wraps the requests in queries whose keys all begin with the same channel prefix. That shared
 * prefix lets one call refresh everything about a channel and one check tell whether any of it is
 * loading. The period or the audience target follows in the key, so each choice is cached
 * separately.
 */
import {
  infiniteQueryOptions,
  type QueryKey,
  useInfiniteQuery,
  useIsFetching,
  type UseInfiniteQueryResult,
  useQuery,
} from '@tanstack/react-query';
import { ownKey, queryClient } from '../../core/api/query-client';
import {
  type AudienceTarget,
  getChannelStatistics,
  getChannelStatisticsMembers,
  getChannelStatisticsPosts,
  getPostAudience,
  type PageRequest,
  type StatisticsPage,
} from './statistics-api';

/** The statistics of a channel for a period. Members and posts are loaded page by page. */
export function useChannelStatistics(chatId: string, days: number) {
  const key = keyOf(chatId);
  const report = useQuery({
    queryKey: [...key, 'report', days],
    queryFn: ({ signal }) => getChannelStatistics(chatId, days, signal),
  });
  const members = useInfiniteQuery(
    pagesOf([...key, 'members', days], (page) => getChannelStatisticsMembers(chatId, days, page)),
  );
  const posts = useInfiniteQuery(
    pagesOf([...key, 'posts', days], (page) => getChannelStatisticsPosts(chatId, days, page)),
  );
  // Gives the first failure in the order report, members, posts. A failed request for a further
  // page is not counted by these flags, so it does not raise the error of the whole screen.
  const failed = [report, members, posts].find(
    ({ isLoadingError, isRefetchError }) => isLoadingError || isRefetchError,
  );
  return { report, members, posts, error: failed?.error };
}

/**
 * The data is the flat array made by the select of pagesOf, not the pages themselves.
 */
export type StatisticsList<Entry> = UseInfiniteQueryResult<Entry[]>;

export const usePostAudience = (chatId: string, target: AudienceTarget) =>
  useInfiniteQuery(
    pagesOf([...keyOf(chatId), 'audience', target.id, target.kind], (page) => getPostAudience(chatId, target, page)),
  );

/** Whether any statistics of the channel are loading. */
export const useIsLoadingStatistics = (chatId: string): boolean => useIsFetching({ queryKey: keyOf(chatId) }) > 0;

/**
 * Queries in use are fetched again at once, including an open audience; the others are only marked
 * as stale. A paged list refetches the pages it has loaded.
 */
export const refreshStatistics = (chatId: string) => queryClient.invalidateQueries({ queryKey: keyOf(chatId) });

/**
 * Each query key here must start with this, or refreshing and the loading check would miss it.
 */
const keyOf = (chatId: string) => ownKey('channel-statistics', chatId);

/** The query options for a list that is loaded page by page. */
const pagesOf = <Entry>(queryKey: QueryKey, load: (page: PageRequest) => Promise<StatisticsPage<Entry>>) =>
  infiniteQueryOptions({
    queryKey,
    queryFn: ({ pageParam, signal }) => load({ before: pageParam, signal }),
    initialPageParam: undefined as string | undefined,
    // An undefined cursor tells the query that there is no next page.
    getNextPageParam: ({ nextCursor }) => nextCursor,
    // The cache keeps the separate pages with their cursors, and only the readers see one list.
    // Pages of 20 and 5 items give 25 entries.
    select: ({ pages }) => pages.flatMap(({ items }) => items),
  });
