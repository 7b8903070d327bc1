import { findRow } from './scroll-anchor';

/** The last message before new ones came, and the reader's distance from the end at that moment. */
export interface PushedEnd {
  lastId: string;
  distance: number;
}

/** Nothing slides when the way is longer than this share of the list. */
const PUSH_LIMIT = 0.6;

/** Animates the messages up to their new positions above the new ones. Calls `onEnd` when they are there. */
export function slideUp(
  list: HTMLElement,
  content: HTMLElement,
  { lastId, distance }: PushedEnd,
  onEnd: () => void,
): void {
  const rows = list.querySelectorAll('[data-msg-id]');
  const newest = rows[rows.length - 1]?.getBoundingClientRect();
  const last = findRow(list, lastId)?.getBoundingClientRect();
  if (!newest || !last) return;
  const height = newest.bottom - last.bottom + distance;
  if (height <= 0 || height > list.clientHeight * PUSH_LIMIT) return;
  const duration = Number.parseFloat(getComputedStyle(list).getPropertyValue('--motion')) * 1000;
  const easing = getComputedStyle(list).getPropertyValue('--ease');
  const frames = [{ transform: `translateY(${height}px)` }, { transform: 'none' }];
  if (duration > 0) content.animate(frames, { duration, easing, composite: 'accumulate' }).onfinish = onEnd;
}

/** Puts the messages at their new positions at once. Before that, their rows cannot be measured. */
export function endSlide(list: HTMLElement): void {
  for (const slide of list.firstElementChild?.getAnimations() ?? []) slide.finish();
}
