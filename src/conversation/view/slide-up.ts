import { findRow } from './scroll-anchor';

/** What stood at the end before new messages came, and how far the reader was from it. */
export interface PushedEnd {
  lastId: string;
  distance: number;
}

/** Further than this share of the list nothing slides. */
const PUSH_LIMIT = 0.6;

/** Lets the messages slide up to where the new ones below them have already moved them. */
export function slideUp(list: HTMLElement, content: HTMLElement, { lastId, distance }: PushedEnd): void {
  const rows = list.querySelectorAll('[data-msg-id]');
  const newest = rows[rows.length - 1]?.getBoundingClientRect();
  const last = findRow(list, lastId)?.getBoundingClientRect();
  if (!newest || !last) return;
  const height = newest.bottom - last.bottom + distance;
  if (height <= 0 || height > list.clientHeight * PUSH_LIMIT) return;
  const duration = Number.parseFloat(getComputedStyle(list).getPropertyValue('--motion')) * 1000;
  const easing = getComputedStyle(list).getPropertyValue('--ease');
  const frames = [{ transform: `translateY(${height}px)` }, { transform: 'none' }];
  if (duration > 0) content.animate(frames, { duration, easing, composite: 'accumulate' });
}
