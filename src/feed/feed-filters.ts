/** The filters of the feed. */

export const FEED_MODES = [
  { value: 'forYou', label: 'Для вас' },
  { value: 'following', label: 'Подписки' },
  { value: 'popular', label: 'Популярное' },
  { value: 'recent', label: 'Новое' },
] as const;

export const FEED_PERIODS = [
  { value: 'all', label: 'Всё время' },
  { value: 'day', label: 'Сегодня' },
  { value: 'week', label: 'Неделя' },
  { value: 'month', label: 'Месяц' },
] as const;

export interface FeedFilters {
  mode: (typeof FEED_MODES)[number]['value'];
  period: (typeof FEED_PERIODS)[number]['value'];
  /** 0 means any number. */
  minSubscribers: number;
  minReach: number;
  unreadOnly: boolean;
}

export const DEFAULT_FEED_FILTERS: FeedFilters = {
  mode: 'recent',
  period: 'all',
  minSubscribers: 0,
  minReach: 0,
  unreadOnly: false,
};

export const areSameFilters = (one: FeedFilters, other: FeedFilters): boolean =>
  (Object.keys(one) as (keyof FeedFilters)[]).every((key) => one[key] === other[key]);

export const MAX_MINIMUM = 1_000_000;

/** A typed minimum as a whole number. Text that is not a number counts as 0. */
export function readMinimum(typed: string): number {
  const minimum = Math.trunc(Number(typed));
  return Number.isFinite(minimum) ? Math.max(0, Math.min(MAX_MINIMUM, minimum)) : 0;
}

const MAX_TOPICS = 5;
const TOPIC = /^[\p{L}\d_-]{2,40}$/u;

/** The topics in a text such as "#Музыка, кино". */
export function readTopics(text: string): string[] {
  const words = text.split(/[,\s]+/).map((word) => word.trim().replace(/^#/, '').toLocaleLowerCase('ru-RU'));
  return [...new Set(words.filter((word) => TOPIC.test(word)))].slice(0, MAX_TOPICS);
}
