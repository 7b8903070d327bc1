import { useEffect, useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import {
  type ChannelStatisticsReport,
  getChannelStatistics,
  getChannelStatisticsMembers,
  getChannelStatisticsPosts,
  type StatisticsMemberEntry,
  type StatisticsPage,
  type StatisticsPostEntry,
} from './statistics-api';

/** What was asked for. Every load has an object of its own, by which late answers of earlier ones are known. */
interface Query {
  days: number;
}

interface Answer {
  query: Query;
  report: ChannelStatisticsReport;
  members: StatisticsPage<StatisticsMemberEntry>;
  posts: StatisticsPage<StatisticsPostEntry>;
}

/** The figures of a channel for a period. Until new ones have come, and when they do not, the old ones stay. */
export function useChannelStatistics(chatId: string) {
  const [query, setQuery] = useState<Query>({ days: 30 });
  const [answer, setAnswer] = useState<Answer | null>(null);
  const [answeredQuery, setAnsweredQuery] = useState<Query | null>(null);
  const [pagedQuery, setPagedQuery] = useState<Query | null>(null);
  const [failure, setFailure] = useState<{ query: Query; message: string } | null>(null);

  useEffect(() => {
    let isWanted = true;
    const load = async () => {
      try {
        const loaded = await loadAll(chatId, query);
        if (isWanted) setAnswer(loaded);
      } catch (error) {
        const message = messageOf(error, 'Не удалось загрузить статистику');
        if (isWanted) setFailure({ query, message });
      }
      if (isWanted) setAnsweredQuery(query);
    };
    void load();
    return () => {
      isWanted = false;
    };
  }, [chatId, query]);

  const isPaging = pagedQuery === query;

  /** Runs the load of one further page; only one list grows at a time. */
  const loadPage = async (load: () => Promise<void>) => {
    if (isPaging) return;
    setPagedQuery(query);
    setFailure(null);
    try {
      await load();
    } catch (error) {
      setFailure({ query, message: messageOf(error, 'Не удалось загрузить данные') });
    }
    setPagedQuery((paged) => (paged === query ? null : paged));
  };

  const grow = (page: (shown: Answer) => Promise<(answer: Answer) => Answer>) =>
    loadPage(async () => {
      if (!answer) return;
      const add = await page(answer);
      setAnswer((shown) => (shown?.query === answer.query ? add(shown) : shown));
    });

  return {
    days: query.days,
    setDays: (days: number) => setQuery({ days }),
    refresh: () => setQuery({ days: query.days }),
    isLoading: answeredQuery !== query,
    error: failure?.query === query ? failure.message : null,
    showError: (message: string | null) => setFailure(message === null ? null : { query, message }),
    answer,
    isPaging,
    loadPage,
    loadMoreMembers: () =>
      grow(async ({ query: { days }, members: { nextCursor } }) => {
        const next = await getChannelStatisticsMembers(chatId, days, nextCursor);
        return (shown) => ({ ...shown, members: joinPages(shown.members, next) });
      }),
    loadMorePosts: () =>
      grow(async ({ query: { days }, posts: { nextCursor } }) => {
        const next = await getChannelStatisticsPosts(chatId, days, nextCursor);
        return (shown) => ({ ...shown, posts: joinPages(shown.posts, next) });
      }),
  };
}

export const joinPages = <Entry>(
  { items }: StatisticsPage<Entry>,
  next: StatisticsPage<Entry>,
): StatisticsPage<Entry> => ({ items: [...items, ...next.items], nextCursor: next.nextCursor });

async function loadAll(chatId: string, query: Query): Promise<Answer> {
  const [report, members, posts] = await Promise.all([
    getChannelStatistics(chatId, query.days),
    getChannelStatisticsMembers(chatId, query.days),
    getChannelStatisticsPosts(chatId, query.days),
  ]);
  return { query, report, members, posts };
}
