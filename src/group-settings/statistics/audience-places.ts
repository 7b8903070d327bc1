/** Where the audience of a channel is, summed up for a chart. */

import type { AudiencePlace } from './statistics-api';

export type PlaceField = 'country' | 'city';

export interface PlaceShare {
  place: string;
  count: number;
  /** Of the whole audience, 0 to 100. */
  percent: number;
}

/** The audience by place, the largest first. Cities of one name in two countries are two places. */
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
