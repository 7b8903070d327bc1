import { type MouseEvent, type PointerEvent, type RefObject, useLayoutEffect, useMemo, useRef } from 'react';
import { isByPointer } from '../core/is-by-pointer';
import { isSimulated } from '../core/user-acts';

/** A message is one, too: a double tap sends a reaction. */
const CONTROLS = 'button, a, [data-msg-id]';

interface Row {
  element: Element;
  top: number;
  bottom: number;
}

interface MeantPressesOptions {
  list: RefObject<HTMLElement | null>;
  /** The rows on screen. */
  readRows: (list: HTMLElement) => readonly Row[];
  /** Only a change of this moves the rows. */
  content: unknown;
  /** Changes when the user moves the rows, and so looks at them. */
  ownAct?: string;
  /** Nobody has seen a change that is younger than this. */
  unseenMs: number;
}

/**
 * Rows move when others write, vote or react. Right then, a press would hit another control than the one that the user has
 * seen there, so it is dropped. A control that is still under the finger gets its press at once, also in a list that never
 * rests. Returns handlers for the list.
 */
export function useMeantPresses({ list, readRows, content, ownAct, unseenMs }: MeantPressesOptions) {
  const past = useRef<{ rows: readonly Row[]; until: number }[]>([]);
  /** The control that may get the click. Until the finger is lifted, another one can come to lie under it. */
  const press = useRef<{ meant: Element | null; at: number }>({ meant: null, at: 0 });

  // Read during rendering, because the rows are still where the user sees them.
  // oxlint-disable-next-line react-hooks/exhaustive-deps -- only a change of the content moves them
  const rows = useMemo(() => (list.current ? readRows(list.current) : []), [list, readRows, content]);
  const lastOwnAct = useRef(ownAct);
  useLayoutEffect(() => {
    const isOwnMove = ownAct !== undefined && ownAct !== lastOwnAct.current;
    lastOwnAct.current = ownAct;
    const until = performance.now();
    const recent = past.current.filter((one) => until - one.until < unseenMs);
    past.current = isOwnMove ? [] : [...recent, { rows, until }];
  }, [rows, ownAct, unseenMs]);

  const isUnseen = ({ until }: { until: number }, at: number) => at - until < unseenMs;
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
function isMeant(pressed: Element, rows: readonly Row[], { clientX, clientY }: PointerEvent): boolean {
  const row = rows.find(({ top, bottom }) => top <= clientY && clientY < bottom);
  const seen = row && document.elementFromPoint(clientX, clientY + shiftOf(row));
  if (seen && row.element.contains(seen)) return controlOf(seen) === pressed;
  // What was there is gone or off screen. The pressed one may have taken its place. If it is new, it belongs to a dialog, or
  // to a whole other list, as after a jump.
  const own = rows.find(({ element }) => element.contains(pressed));
  return !own || Math.abs(shiftOf(own)) < 1;
}

const shiftOf = ({ element, top }: Row): number => element.getBoundingClientRect().top - top;
