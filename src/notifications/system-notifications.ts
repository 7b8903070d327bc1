/** How the entries of the service's inbox are ordered and drawn. */

import type { IconName } from '../ui/look/TCIcon';
import type { SystemNotification } from './system-notifications-api';

const ICONS: readonly [RegExp, IconName][] = [
  [/gift|bonus/i, 'gift'],
  [/security|warning|error/i, 'shield'],
  [/update|setting/i, 'settings'],
];

export const systemNotificationIcon = ({ kind }: SystemNotification): IconName =>
  ICONS.find(([pattern]) => pattern.test(kind))?.[1] ?? 'bell';

/** Pages overlap when something arrives between them: each entry counts once, where it came first. */
export function mergePages(pages: readonly { notifications: SystemNotification[] }[]): SystemNotification[] {
  const byKey = new Map<string, SystemNotification>();
  for (const { notifications } of pages) {
    for (const entry of notifications) if (!byKey.has(entry.key)) byKey.set(entry.key, entry);
  }
  return [...byKey.values()];
}

export interface DayGroup {
  label: string;
  entries: SystemNotification[];
}

/** Entries below the day on which they came, in the order of first appearance. */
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

export function systemNotificationDayLabel(date: Date, now = new Date()): string {
  if (Number.isNaN(date.getTime())) return 'Ранее';
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (date.toDateString() === now.toDateString()) return 'Сегодня';
  if (date.toDateString() === yesterday.toDateString()) return 'Вчера';
  return date.toLocaleDateString('ru-RU', { day: 'numeric', month: 'long' });
}
