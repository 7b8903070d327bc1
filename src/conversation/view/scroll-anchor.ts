/** Where the reader is in the list of messages, and how the list is put there. */

/** Closer to the end than this counts as being there. */
const END_REACH_PX = 160;

/** So far from the end, where new messages are followed, or further up at these messages: the first that is there. */
export type ReadingPlace = number | readonly ScrollAnchor[];

/**
 * A message and the distance of its top from that of the window, or that it stands in the middle of the list. What the
 * eye rests on stays there also when the header above the list grows.
 */
export interface ScrollAnchor {
  messageId: string;
  offset: number | 'middle';
}

export interface VisibleRow {
  element: HTMLElement;
  messageId: string;
  top: number;
  bottom: number;
}

/** The list scrolls from its end: there `scrollTop` is 0, and less than that above. A phone may pull it beyond. */
export const distanceFromEnd = (list: HTMLElement): number => Math.max(0, -list.scrollTop);

export const distanceFromStart = (list: HTMLElement): number =>
  list.scrollHeight - list.clientHeight - distanceFromEnd(list);

export const isNearBottom = (list: HTMLElement): boolean => distanceFromEnd(list) <= END_REACH_PX;

/** Notes the place of every message on screen, since any of them may be deleted. */
export function readPlace(list: HTMLElement): ReadingPlace {
  return isNearBottom(list) ? distanceFromEnd(list) : anchorsOnScreen(list);
}

/** Scrolls the list to a place, and returns the one to keep from now on; null when all of its messages are gone. */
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

/** Draws the rows that have just come on screen. Left to itself, the browser first paints a frame without them. */
export function drawRowsOnScreen(list: HTMLElement): void {
  const rows = visibleRows(list).map(({ element }) => element);
  for (const row of rows) row.style.contentVisibility = 'visible';
  requestAnimationFrame(() => {
    for (const row of rows) row.style.contentVisibility = '';
  });
}

/** The same for a row that has just been added at the end, where nothing has to be scrolled for it. */
export function drawNewestRow(list: HTMLElement): void {
  const newest = [...list.querySelectorAll<HTMLElement>('[data-msg-id]')].at(-1);
  if (!newest) return;
  newest.style.contentVisibility = 'visible';
  // Once it has been painted, the browser knows that it is on screen.
  requestAnimationFrame(() => {
    requestAnimationFrame(() => {
      newest.style.contentVisibility = '';
    });
  });
}

export const findRow = (list: HTMLElement, messageId: string): HTMLElement | null =>
  list.querySelector(`[data-msg-id="${CSS.escape(messageId)}"]`);

/** The row after that of a message, else the one before it. */
export function findRowBeside(list: HTMLElement, messageId: string): HTMLElement | undefined {
  const rows = [...list.querySelectorAll<HTMLElement>('[data-msg-id]')];
  const index = rows.findIndex(({ dataset }) => dataset.msgId === messageId);
  return rows[index + 1] ?? rows[index - 1];
}

/** The messages on screen, from top to bottom. */
export function visibleRows(list: HTMLElement): VisibleRow[] {
  const { top: listTop, bottom: listBottom } = list.getBoundingClientRect();
  const rows = list.querySelectorAll<HTMLElement>('[data-msg-id]');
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

/** The first index that passes a test which all later ones pass too; the length when none does. */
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

/** The message in the middle counts most: there the eye is, and there the browser brings what it finds or focuses. */
function anchorsOnScreen(list: HTMLElement): ScrollAnchor[] {
  const { top: listTop, height } = list.getBoundingClientRect();
  const middle = listTop + height / 2;
  const distanceFromMiddle = ({ top, bottom }: VisibleRow) => Math.max(0, top - middle, middle - bottom);
  return visibleRows(list)
    .sort((a, b) => distanceFromMiddle(a) - distanceFromMiddle(b))
    .map(({ messageId, top }) => ({ messageId, offset: top }));
}

/** How far a row is below where it belongs. */
function distanceFrom(list: HTMLElement, row: HTMLElement, offset: ScrollAnchor['offset']): number {
  const { top, height } = row.getBoundingClientRect();
  if (offset !== 'middle') return top - offset;
  const place = list.getBoundingClientRect();
  return top + height / 2 - (place.top + place.height / 2);
}
