/** Reads the reader's place in the list of messages, and scrolls the list to a place. */

import bubbleStyles from '../../message/bubble/Bubble.module.css';

/** A reader who is closer to the end than this counts as being at the end. */
const END_REACH_PX = 160;

/**
 * Near the end, the distance from it, so that new messages stay in view. Further up, messages with their positions; the
 * first one that still exists counts.
 */
export type ReadingPlace = number | readonly ScrollAnchor[];

/**
 * A message and where its top is in the window, or 'middle' for the middle of the list. Positions in the window stay
 * the same when the header above the list grows.
 */
interface ScrollAnchor {
  messageId: string;
  offset: number | 'middle';
}

export interface VisibleRow {
  element: HTMLElement;
  messageId: string;
  top: number;
  bottom: number;
}

/**
 * The list scrolls from its end: `scrollTop` is 0 there and negative above. On a phone the user can pull the list
 * beyond its end.
 */
export const distanceFromEnd = (list: HTMLElement): number => Math.max(0, -list.scrollTop);

export const distanceFromStart = (list: HTMLElement): number =>
  list.scrollHeight - list.clientHeight - distanceFromEnd(list);

export const isNearBottom = (list: HTMLElement): boolean => distanceFromEnd(list) <= END_REACH_PX;

/** Notes several messages when the reader is further up, since any of them may be deleted. */
export function readPlace(list: HTMLElement): ReadingPlace {
  return isNearBottom(list) ? distanceFromEnd(list) : anchorsOnScreen(list);
}

/** Scrolls the list to a place. Returns the updated place, or null when all messages of the place are gone. */
export function takePlace(list: HTMLElement, place: ReadingPlace): ReadingPlace | null {
  if (typeof place === 'number') {
    if (distanceFromEnd(list) !== place) list.scrollTop = -place;
    return place;
  }
  for (const anchor of place) {
    const row = findRow(list, anchor.messageId);
    if (!row) continue;
    const moved = distanceFrom(list, row, anchor.offset);
    if (Math.abs(moved) > 0.5) list.scrollTop += moved;
    return [anchor, ...anchorsOnScreen(list)];
  }
  return null;
}

/** Renders the rows that have just come on screen. Without this, the browser first paints a frame without them. */
export function drawRowsOnScreen(list: HTMLElement): void {
  const rows = visibleRows(list).map(({ element }) => element);
  for (const row of rows) row.style.contentVisibility = 'visible';
  requestAnimationFrame(() => {
    for (const row of rows) row.style.contentVisibility = '';
  });
}

/** Renders a row that was just added at the end, where the list does not have to scroll. */
export function drawNewestRow(list: HTMLElement): void {
  const newest = [...list.querySelectorAll<HTMLElement>('[data-msg-id]')].at(-1);
  if (!newest) return;
  newest.style.contentVisibility = 'visible';
  // After the first painted frame, the browser knows that the row is on screen.
  requestAnimationFrame(() => {
    requestAnimationFrame(() => {
      newest.style.contentVisibility = '';
    });
  });
}

export const findRow = (list: HTMLElement, messageId: string): HTMLElement | null =>
  list.querySelector(`[data-msg-id="${CSS.escape(messageId)}"]`);

/** The messages on screen, or up to `reach` away from it, from top to bottom. */
export function visibleRows(list: HTMLElement, reach = 0): VisibleRow[] {
  const place = list.getBoundingClientRect();
  const [listTop, listBottom] = [place.top - reach, place.bottom + reach];
  // While scrolling, this is much faster than a selector: the browser keeps the rows until one comes or goes.
  const rows = list.getElementsByClassName(bubbleStyles.row ?? '') as HTMLCollectionOf<HTMLElement>;
  const first = findFirst(rows.length, (index) => (rows[index]?.getBoundingClientRect().bottom ?? 0) > listTop + 1);
  const visible: VisibleRow[] = [];
  for (let index = first; index < rows.length; index += 1) {
    const element = rows[index];
    if (!element) break;
    const { top, bottom } = element.getBoundingClientRect();
    if (top >= listBottom) break;
    visible.push({ element, messageId: element.dataset.msgId ?? '', top, bottom });
  }
  return visible;
}

/**
 * The first index that passes the test, found by halving: all later indexes must pass too. The length when none passes.
 */
export function findFirst(length: number, passes: (index: number) => boolean): number {
  let low = 0;
  let high = length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (passes(middle)) high = middle;
    else low = middle + 1;
  }
  return low;
}

/**
 * The visible messages, those nearest to the middle first. The reader looks at the middle, and the browser scrolls
 * found or focused text there.
 */
const anchorsOnScreen = (list: HTMLElement): ScrollAnchor[] =>
  fromMiddle(list, visibleRows(list)).map(({ messageId, top }) => ({ messageId, offset: top }));

/** The messages on screen and within one screen from it, those nearest to the middle first. */
export const nearbyMessageIds = (list: HTMLElement): string[] =>
  fromMiddle(list, visibleRows(list, list.clientHeight)).map(({ messageId }) => messageId);

function fromMiddle(list: HTMLElement, rows: VisibleRow[]): VisibleRow[] {
  const { top: listTop, height } = list.getBoundingClientRect();
  const middle = listTop + height / 2;
  const distanceFromMiddle = ({ top, bottom }: VisibleRow) => Math.max(0, top - middle, middle - bottom);
  return rows.sort((a, b) => distanceFromMiddle(a) - distanceFromMiddle(b));
}

/** How far a row is below its wanted position. */
function distanceFrom(list: HTMLElement, row: HTMLElement, offset: ScrollAnchor['offset']): number {
  const { top, height } = row.getBoundingClientRect();
  if (offset !== 'middle') return top - offset;
  const place = list.getBoundingClientRect();
  return top + height / 2 - (place.top + place.height / 2);
}
