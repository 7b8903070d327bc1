/** Sums up the locations of a channel's audience for a chart. */

import type { AudiencePlace } from './statistics-api';

export type PlaceField = 'country' | 'city';

interface PlaceShare {
  place: string;
  count: number;
  /** The share of the whole audience, from 0 to 100. */
  percent: number;
}

/** Counts the audience by place, largest first. Cities with the same name in two countries are separate places. */
export function shareByPlace(rows: readonly AudiencePlace[], field: PlaceField): PlaceShare[] {
  const counts = new Map<string, number>();
  for (const { country, city, count } of rows) {
    const place = (field === 'country' ? [country] : [city, country]).filter(Boolean).join(' · ') || 'Не определено';
    counts.set(place, (counts.get(place) ?? 0) + count);
  }
  const total = [...counts.values()].reduce((sum, count) => sum + count, 0);
  return [...counts]
    .map(([place, count]) => ({ place, count, percent: total > 0 ? (count / total) * 100 : 0 }))
    .sort((one, other) => other.count - one.count);
}
