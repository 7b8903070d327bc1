import { type MouseEvent, type PointerEvent, type RefObject, useLayoutEffect, useMemo, useRef } from 'react';
import type { Message } from '../../core/records/message';
import { isSimulated } from '../../core/user-acts';
import { isByPointer } from '../../ui/is-by-pointer';
import { type VisibleRow, visibleRows } from '../view/scroll-anchor';

/** Nobody has seen a change that is younger than this. New messages slide into place for as long. */
const UNSEEN_MS = 200;
/** A message is one, too: a double tap sends a reaction. */
const CONTROLS = 'button, a, [data-msg-id]';

/**
 * Messages move when others write, vote or react. Right then, a press would hit another control than the one that the user
 * has seen there, so it is dropped. A control that is still under the finger gets its press at once, also in a chat that
 * never rests. Returns handlers for the list.
 */
export function useMeantPresses(list: RefObject<HTMLElement | null>, messages: readonly Message[]) {
  const past = useRef<{ rows: readonly VisibleRow[]; until: number }[]>([]);
  /** The control that may get the click. Until the finger is lifted, another one can come to lie under it. */
  const press = useRef<{ meant: Element | null; at: number }>({ meant: null, at: 0 });

  // Read during rendering, because the rows are still where the user sees them.
  // oxlint-disable-next-line react-hooks/exhaustive-deps -- only a change of the messages moves them
  const rows = useMemo(() => (list.current ? visibleRows(list.current) : []), [list, messages]);
  const last = messages.at(-1);
  const lastId = useRef(last?.id);
  useLayoutEffect(() => {
    const isOwnNews = last?.from === 'me' && last.id !== lastId.current;
    lastId.current = last?.id;
    const until = performance.now();
    const recent = past.current.filter((one) => until - one.until < UNSEEN_MS);
    // Who sends a message looks at what it moves.
    past.current = isOwnNews ? [] : [...recent, { rows, until }];
  }, [rows, last]);

  const isUnseen = ({ until }: { until: number }, at: number) => at - until < UNSEEN_MS;
  const forget = () => void (past.current = []);
  return {
    onWheel: forget,
    onTouchMove: forget,
    onPointerDownCapture: (event: PointerEvent) => {
      const before = past.current.find((one) => isUnseen(one, event.timeStamp));
      const pressed = controlOf(event.target);
      const isByReader = isSimulated(event.nativeEvent);
      const isDropped = pressed !== null && !isByReader && !isMeant(pressed, before?.rows ?? [], event);
      press.current = { meant: isDropped ? null : pressed, at: event.timeStamp };
      if (isDropped) event.stopPropagation();
    },
    onClickCapture: (event: MouseEvent) => {
      const { meant, at } = press.current;
      const pressed = controlOf(event.target);
      if (!pressed || pressed === meant || !isByPointer(event)) return;
      // Phones may lead a tap beside a small control to it. That is no fault while nothing moves.
      if (!past.current.some((one) => isUnseen(one, at))) return;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}

const controlOf = (target: EventTarget | null): Element | null =>
  target instanceof Element ? target.closest(CONTROLS) : null;

/** Whether the user can have seen the control where it is pressed. */
function isMeant(pressed: Element, rows: readonly VisibleRow[], { clientX, clientY }: PointerEvent): boolean {
  const row = rows.find(({ top, bottom }) => top <= clientY && clientY < bottom);
  if (!row) return true;
  const { element, top } = row;
  // Its message was deleted, and the pressed one has closed the gap. If that one is new, a whole other list has come.
  if (!element.isConnected) return !rows.some((other) => other.element.contains(pressed));
  const seen = document.elementFromPoint(clientX, clientY + element.getBoundingClientRect().top - top);
  // After a jump, the message is off screen. Below a dialog, it is not pressed at all.
  return !element.contains(seen) || controlOf(seen) === pressed;
}
