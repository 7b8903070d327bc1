/** Groups stories by author, remembers which were seen, and formats their age. */

import { isRecord } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import type { Story } from './stories-api';

/** The seen stories belong to the device, not to an account. */
export const SEEN_STORIES_KEY = 'talchat:seen-stories:v1';

const SEEN_FOR_MS = 172_800_000;
const MINUTE_MS = 60_000;

/** The ids of the stories that were seen on this device. Marks of ended stories are deleted. */
export function readSeenStories(now = Date.now()): ReadonlySet<string> {
  const marks = readSeenMarks().filter(([, until]) => until > now);
  storeSeenMarks(marks);
  return new Set(marks.map(([id]) => id));
}

export function rememberSeenStory({ id, expiresAt }: Pick<Story, 'id' | 'expiresAt'>, now = Date.now()): void {
  const end = Date.parse(expiresAt);
  const others = readSeenMarks().filter(([seenId]) => seenId !== id);
  storeSeenMarks([...others, [id, Number.isNaN(end) ? now + SEEN_FOR_MS : end]]);
}

export const markSeen = (stories: readonly Story[], ids: ReadonlySet<string>): readonly Story[] =>
  stories.map((story) => (!story.seen && ids.has(story.id) ? { ...story, seen: true } : story));

type SeenMark = [id: string, until: number];

function readSeenMarks(): SeenMark[] {
  const stored = readLocalJson(SEEN_STORIES_KEY);
  const entries = isRecord(stored) ? Object.entries(stored) : [];
  return entries.filter((entry): entry is SeenMark => typeof entry[1] === 'number');
}

const storeSeenMarks = (marks: readonly SeenMark[]) =>
  storeLocalValue(SEEN_STORIES_KEY, JSON.stringify(Object.fromEntries(marks)));

/** Groups the stories by author, oldest first. The authors keep the order of the service. */
export function groupStories(stories: readonly Story[]): Story[][] {
  const groups = new Map<string, Story[]>();
  for (const story of stories) {
    const key = story.author.id ? `author:${story.author.id}` : `story:${story.id}`;
    groups.set(key, [story, ...(groups.get(key) ?? [])]);
  }
  return [...groups.values()];
}

/** The first story to show: the oldest unseen one, or else the oldest. */
export const firstUnseen = (group: readonly Story[]): Story | undefined => group.find(({ seen }) => !seen) ?? group[0];

/** For example "только что", "5 мин." or "3 ч.". Older stories show the date. */
export function formatStoryAge(createdAt: string, now = Date.now()): string {
  const time = Date.parse(createdAt);
  if (Number.isNaN(time)) return '';
  const minutes = Math.max(0, Math.floor((now - time) / MINUTE_MS));
  if (minutes < 1) return 'только что';
  if (minutes < 60) return `${minutes} мин.`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours} ч.`;
  return new Date(time).toLocaleDateString('ru-RU', { day: 'numeric', month: 'short' });
}

interface RingSegment {
  /** For a circle whose path length is 100. */
  dash: string;
  offset: number;
}

/** The ring around an author's picture, with one segment for each story, clockwise from the top. */
export function ringSegments(count: number): RingSegment[] {
  const span = 100 / count;
  const gap = count > 1 ? Math.min(3, 0.22 * span) : 0;
  return Array.from({ length: count }, (_, index) => ({
    dash: `${span - gap} ${100 - span + gap}`,
    offset: -index * span,
  }));
}
