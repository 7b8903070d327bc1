/*
 * Tests the grouping, age and ring helpers for stories, and the marks of seen stories in
 * localStorage. Times are counted from the fixed NOW, which is passed in instead of the real
 * clock, so the results do not depend on the day of the run. A story built here ends 24 hours
 * after NOW.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { Story } from './stories-api';
import {
  firstUnseen,
  formatStoryAge,
  groupStories,
  readSeenStories,
  rememberSeenStory,
  ringSegments,
  SEEN_STORIES_KEY,
} from './story-state';

const NOW = Date.parse('2026-06-10T12:00:00Z');
const HOUR_MS = 3600_000;

const story = (id: string, authorId: string, seen = false): Story => ({
  id,
  kind: 'text',
  caption: id,
  mediaUrl: null,
  createdAt: new Date(NOW).toISOString(),
  expiresAt: new Date(NOW + 24 * HOUR_MS).toISOString(),
  seen,
  mine: false,
  author: { id: authorId, name: '', avatar: null },
});

// A fresh map for each test keeps seen marks from leaking into the next one.
beforeEach(() => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
});

it('plays the stories of each author from the oldest unseen one', () => {
  const listed = [
    story('5', 'dasha'),
    story('4', ''),
    story('3', 'anna'),
    story('2', 'dasha'),
    story('1', 'dasha', true),
  ];
  // The list runs from newest to oldest, so 5, 2, 1 of one author turn into 125. Stories 4 and 0
  // have no author id and therefore stay in separate groups.
  const groups = groupStories([...listed, story('0', '')]);
  expect(groups.map((group) => group.map(({ id }) => id).join(''))).toEqual(['125', '4', '3', '0']);
  expect(groups[0] && firstUnseen(groups[0])?.id).toBe('2');
  expect(firstUnseen([story('a', 'x', true), story('b', 'x', true)])?.id).toBe('a');
});

it('remembers a seen story until it ends, or for two days when its end is unknown', () => {
  localStorage.setItem(SEEN_STORIES_KEY, JSON.stringify({ damaged: 'soon', over: NOW - 1 }));
  rememberSeenStory(story('day', 'a'), NOW);
  rememberSeenStory({ id: 'endless', expiresAt: 'никогда' }, NOW);
  expect([...readSeenStories(NOW)]).toEqual(['day', 'endless']);
  expect([...readSeenStories(NOW + 25 * HOUR_MS)]).toEqual(['endless']);
  // The mark without a known end expires at exactly this moment, and only a later end is kept.
  expect([...readSeenStories(NOW + 48 * HOUR_MS)]).toEqual([]);
  expect(localStorage.getItem(SEEN_STORIES_KEY)).toBe('{}');
});

it.each([
  [30_000, 'только что'],
  [-HOUR_MS, 'только что'],
  [59 * 60_000, '59 мин.'],
  [HOUR_MS, '1 ч.'],
  [47 * HOUR_MS, '8 июн.'],
])('tells the age of a story that is %i ms old', (age, label) => {
  expect(formatStoryAge(new Date(NOW - age).toISOString(), NOW)).toBe(label);
  expect(formatStoryAge('вчера', NOW)).toBe('');
});

it('divides the ring into one segment for each story', () => {
  expect(ringSegments(1)).toEqual([{ dash: '100 0', offset: -0 }]);
  expect(ringSegments(2)).toEqual([
    { dash: '47 53', offset: -0 },
    { dash: '47 53', offset: -50 },
  ]);
  // The span is 100 / 20 = 5 and the gap is min(3, 0.22 * 5) = 1.1, which leaves a dash of 3.9.
  expect(ringSegments(20)[1]).toEqual({ dash: '3.9 96.1', offset: -5 });
});
