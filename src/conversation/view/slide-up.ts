import { findRow } from './scroll-anchor';

/** The last message before new ones came, and the reader's distance from the end at that moment. */
export interface PushedEnd {
  lastId: string;
  distance: number;
}

/** Nothing slides when the way is longer than this share of the list. */
const PUSH_LIMIT = 0.6;

/** Animates the messages up to their new positions above the new ones. Calls `onEnd` when they are there. */
export function slideUp(list: HTMLElement, { lastId, distance }: PushedEnd, onEnd: () => void): void {
  const rows = list.querySelectorAll('[data-msg-id]');
  const newest = rows[rows.length - 1]?.getBoundingClientRect();
  const last = findRow(list, lastId)?.getBoundingClientRect();
  if (!newest || !last) return;
  const height = newest.bottom - last.bottom + distance;
  if (height <= 0 || height > list.clientHeight * PUSH_LIMIT) return;
  moveUp(list, height, onEnd);
}

/** Lets the messages glide up from `height` below their positions, for twice as long. Calls `onEnd` when they are there. */
export const glideUp = (list: HTMLElement, height: number, onEnd: () => void): Animation | undefined =>
  moveUp(list, height, onEnd, 2);

function moveUp(list: HTMLElement, height: number, onEnd: () => void, slowness = 1): Animation | undefined {
  const duration = Number.parseFloat(getComputedStyle(list).getPropertyValue('--motion')) * 1000 * slowness;
  const easing = getComputedStyle(list).getPropertyValue('--ease');
  const frames = [{ transform: `translateY(${height}px)` }, { transform: 'none' }];
  const content = duration > 0 ? list.firstElementChild : null;
  const animation = content?.animate(frames, { duration, easing, composite: 'accumulate' });
  animation?.addEventListener('finish', onEnd);
  return animation;
}

/** Puts the messages at their new positions at once. Before that, their rows cannot be measured. */
export function endSlide(list: HTMLElement): void {
  for (const slide of list.firstElementChild?.getAnimations() ?? []) slide.finish();
}

/** Stops the messages on their way, and scrolls the list to where they are. */
export function stopSlide(list: HTMLElement): void {
  const top = () => list.firstElementChild?.getBoundingClientRect().top ?? 0;
  const before = top();
  endSlide(list);
  list.scrollTop -= before - top();
}
