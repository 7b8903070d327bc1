/** Where the reader is in the list of messages, by the messages on screen. */

/** Closer to the end than this counts as being there. */
const END_REACH_PX = 160;

export interface VisibleRow {
  element: HTMLElement;
  messageId: string;
  top: number;
  bottom: number;
}

/** A message on screen and its distance from the top of the list. */
export interface ScrollAnchor {
  messageId: string;
  offset: number;
}

/** The list scrolls from its end: there `scrollTop` is 0, and less than that above. */
export const distanceFromEnd = (list: HTMLElement): number => Math.abs(list.scrollTop);

export const distanceFromStart = (list: HTMLElement): number =>
  list.scrollHeight - list.clientHeight - distanceFromEnd(list);

export const isNearBottom = (list: HTMLElement): boolean => distanceFromEnd(list) <= END_REACH_PX;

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

/** Notes the place of every message on screen, since any of them may be deleted. */
export function captureScrollAnchors(list: HTMLElement): ScrollAnchor[] {
  const { top: listTop } = list.getBoundingClientRect();
  return visibleRows(list).map(({ messageId, top }) => ({ messageId, offset: top - listTop }));
}

/** Puts the first of these messages that is still there back in its place; false when none is. */
export function restoreAnchor(list: HTMLElement, anchors: readonly ScrollAnchor[]): boolean {
  for (const { messageId, offset } of anchors) {
    const row = findRow(list, messageId);
    if (!row) continue;
    const moved = row.getBoundingClientRect().top - list.getBoundingClientRect().top - offset;
    if (Math.abs(moved) > 0.5) list.scrollTop += moved;
    return true;
  }
  return false;
}

export const findRow = (list: HTMLElement, messageId: string): HTMLElement | null =>
  list.querySelector(`[data-msg-id="${CSS.escape(messageId)}"]`);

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
