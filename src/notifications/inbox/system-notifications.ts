/** Orders and groups the entries of the inbox. */

import type { IconName } from '../../ui/look/TCIcon';
import type { SystemNotification } from './system-notifications-api';

const ICONS: readonly [RegExp, IconName][] = [
  [/gift|bonus/i, 'gift'],
  [/security|warning|error/i, 'shield'],
  [/update|setting/i, 'settings'],
];

export const systemNotificationIcon = ({ kind }: SystemNotification): IconName =>
  ICONS.find(([pattern]) => pattern.test(kind))?.[1] ?? 'bell';

/**
 * Joins the pages of the inbox. When a notification arrives between two requests, the pages overlap; each entry then
 * counts only at its first place.
 */
export function mergePages(pages: readonly { notifications: SystemNotification[] }[]): SystemNotification[] {
  const byKey = new Map<string, SystemNotification>();
  for (const { notifications } of pages) {
    for (const entry of notifications) if (!byKey.has(entry.key)) byKey.set(entry.key, entry);
  }
  return [...byKey.values()];
}

interface DayGroup {
  label: string;
  entries: SystemNotification[];
}

/** Groups the entries by the day of their arrival. The days keep the order of the entries. */
export function groupByDay(entries: readonly SystemNotification[], now = new Date()): DayGroup[] {
  const groups = new Map<string, DayGroup>();
  for (const entry of entries) {
    const date = new Date(entry.at);
    const key = Number.isNaN(date.getTime()) ? '' : date.toDateString();
    const group = groups.get(key) ?? { label: systemNotificationDayLabel(date, now), entries: [] };
    group.entries.push(entry);
    groups.set(key, group);
  }
  return [...groups.values()];
}

function systemNotificationDayLabel(date: Date, now = new Date()): string {
  if (Number.isNaN(date.getTime())) return 'Ранее';
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (date.toDateString() === now.toDateString()) return 'Сегодня';
  if (date.toDateString() === yesterday.toDateString()) return 'Вчера';
  return date.toLocaleDateString('ru-RU', { day: 'numeric', month: 'long' });
}
