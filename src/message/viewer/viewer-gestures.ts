/** Handles fingers, mouse and wheel on the viewer's stage. */

import { limit, type Point } from './viewer-pan';
import { clampZoom, panAround, type ViewerView, ZOOM_STEP } from './viewer-view';

interface GestureTarget {
  view: ViewerView;
  isZoomable: () => boolean;
  /** Whether a finger can move the row of pictures. */
  hasStrip: () => boolean;
  /** Goes to the next item (1) or the previous one (-1). */
  turn: (direction: Turn) => void;
  close: () => void;
}

export type Turn = 1 | -1;

/**
 * What the pressed fingers do now. end runs when the last finger is lifted or cancelled; a gesture
 * without move never captures the pointer.
 */
interface Gesture {
  move?: (point: Point) => void;
  end?: (point: Point, event: PointerEvent) => void;
}

const SETTLE_MS = 180;
const STRIP_SHARE = 0.42;
const LOCK_PX = 8;
const DOUBLE_TAP_MS = 350;
const DOUBLE_TAP_PX = 30;
const DOUBLE_TAP_ZOOM = 2.25;

/** Controls on the stage that handle fingers themselves. */
const OWN_CONTROLS = 'input, audio, [data-own-gestures]';

/** Handles the gestures on an element until the returned function is called. */
export function followGestures(stage: HTMLElement, target: GestureTarget): () => void {
  const { view } = target;
  const lie = () => view.state.getState();
  // The last position of each pressed finger. Moves and releases of other pointers are ignored,
  // such as those that began on OWN_CONTROLS. A Map keeps the order of pressing, so the first two
  // make the pinch.
  const fingers = new Map<number, Point>();
  let gesture: Gesture | null = null;
  let lastTap: { at: number; point: Point } | null = null;
  /** Ends the animation of the row at once. */
  let settle: (() => void) | null = null;
  let downAt: Point = { x: 0, y: 0 };
  /** Whether the finger has moved too far for a tap. */
  let hasMoved = false;

  /** The position relative to the middle of the stage. */
  const fromMiddle = ({ x, y }: Point): Point => {
    const { left, top, width, height } = stage.getBoundingClientRect();
    return { x: x - left - width / 2, y: y - top - height / 2 };
  };

  // Moves the row to an offset, and after SETTLE_MS sets it back to 0 and calls done. settle can
  // do this earlier; it clears the timer and itself first, so done runs only once.
  const glide = (stripOffset: number, done: () => void) => {
    view.state.setState({ stripOffset, isSettling: true });
    const timer = setTimeout(() => settle?.(), SETTLE_MS);
    settle = () => {
      clearTimeout(timer);
      settle = null;
      view.state.setState({ stripOffset: 0, isSettling: false });
      done();
    };
  };

  const startPinch = ([first, second]: Point[]): Gesture => {
    if (!first || !second) return {};
    const { zoom, pan } = lie();
    const from = fromMiddle(middleOf(first, second));
    // Every move is calculated from the values at the start, so errors do not add up. From zoom 1
    // with fingers 100 px apart, a distance of 150 px gives 1.5 before clamping. The minimum of 1
    // avoids a division by zero.
    const distance = Math.max(1, distanceOf(first, second));
    return {
      move: () => {
        const [a, b] = [...fingers.values()];
        if (!a || !b) return;
        const wanted = clampZoom((zoom * distanceOf(a, b)) / distance);
        view.state.setState({ isMoving: true });
        // The factor uses the clamped zoom, so that the pan does not go on scaling once the zoom
        // has reached its limit.
        view.place(wanted, panAround(from, fromMiddle(middleOf(a, b)), pan, wanted / zoom));
      },
    };
  };

  const startPan = (start: Point): Gesture => {
    let last = start;
    return {
      move: (point) => {
        view.state.setState({ isMoving: true });
        view.moveBy(point.x - last.x, point.y - last.y);
        last = point;
      },
    };
  };

  const startStrip = (start: Point): Gesture => {
    const width = stage.clientWidth || window.innerWidth;
    let direction: 'across' | 'along' | null = null;
    return {
      move: ({ x, y }) => {
        const [dx, dy] = [x - start.x, y - start.y];
        // The direction is decided once, after LOCK_PX, and stays until the end. A movement that
        // began along the height never moves the row.
        if (!direction && Math.max(Math.abs(dx), Math.abs(dy)) < LOCK_PX) return;
        direction ??= Math.abs(dx) >= Math.abs(dy) ? 'across' : 'along';
        if (direction === 'across') view.state.setState({ stripOffset: limit(dx, width * STRIP_SHARE) });
      },
      end: () => {
        const { stripOffset } = lie();
        if (direction !== 'across') return;
        // With a width of 400 px the row must be moved by more than 72 px, with 300 px by more
        // than 54. An offset of -100 then means turn 1, and the row glides on to -400 before the
        // item changes.
        const isFar = Math.abs(stripOffset) > Math.min(72, width * 0.18);
        const turn = stripOffset < 0 ? 1 : -1;
        if (isFar) glide(-turn * width, () => target.turn(turn));
        else glide(0, () => undefined);
      },
    };
  };

  const startSwipe = (start: Point, startedAt: number): Gesture => ({
    end: ({ x, y }, event) => {
      const swipe = event.pointerType === 'touch' && readSwipe(x - start.x, y - start.y, event.timeStamp - startedAt);
      if (swipe === 'close') target.close();
      else if (swipe) target.turn(swipe);
    },
  });

  // The order matters: a zoomed picture is panned before a swipe can turn to another item. The
  // finger must already be in fingers, since their number chooses the pinch.
  const start = (event: PointerEvent): Gesture => {
    const point = pointOf(event);
    const points = [...fingers.values()];
    if (points.length > 1) return target.isZoomable() ? startPinch(points) : {};
    if (target.isZoomable() && lie().zoom > 1) return startPan(point);
    return target.hasStrip() ? startStrip(point) : startSwipe(point, event.timeStamp);
  };

  const handleDown = (event: PointerEvent) => {
    const isOther = event.pointerType === 'mouse' && event.button !== 0;
    if (isOther || (event.target as Element).closest(OWN_CONTROLS)) return;
    // Finishes a pending change of item first, so that the new gesture starts with the row at 0.
    settle?.();
    downAt = pointOf(event);
    fingers.set(event.pointerId, downAt);
    // A second finger counts as movement, so the end of a pinch is no tap.
    hasMoved = fingers.size > 1;
    gesture = start(event);
  };

  const handleMove = (event: PointerEvent) => {
    if (!fingers.has(event.pointerId)) return;
    const point = pointOf(event);
    fingers.set(event.pointerId, point);
    hasMoved ||= distanceOf(point, downAt) >= LOCK_PX;
    // The movement no longer counts as a press on the elements below, and continues outside the window.
    if (hasMoved && gesture?.move) stage.setPointerCapture(event.pointerId);
    gesture?.move?.(point);
  };

  const handleUp = (event: PointerEvent) => {
    if (!fingers.delete(event.pointerId)) return;
    const point = pointOf(event);
    const isAlone = fingers.size === 0;
    if (isAlone) gesture?.end?.(point, event);
    view.state.setState({ isMoving: false });
    // After zooming with two fingers, the remaining finger moves the picture.
    const [left] = fingers.values();
    // At zoom 1 the remaining finger does nothing until it is lifted and pressed again.
    gesture = left && lie().zoom > 1 ? startPan(left) : null;
    // pointercancel comes here too, but it is never a tap.
    if (isAlone && !hasMoved && event.type === 'pointerup') handleTap(event);
  };

  const handleTap = (event: PointerEvent) => {
    const point = pointOf(event);
    const isSecond =
      lastTap && event.timeStamp - lastTap.at < DOUBLE_TAP_MS && distanceOf(lastTap.point, point) < DOUBLE_TAP_PX;
    // After a double tap nothing is kept, so a third tap begins a new pair.
    lastTap = isSecond ? null : { at: event.timeStamp, point };
    if (!isSecond || !target.isZoomable() || (event.target as Element).closest('button')) return;
    if (lie().zoom > 1) view.reset();
    else view.zoomTo(DOUBLE_TAP_ZOOM, fromMiddle(point));
  };

  const handleWheel = (event: WheelEvent) => {
    if (!target.isZoomable()) return;
    event.preventDefault();
    // Scrolling up has a negative deltaY and enlarges. With the steps as exponent, ten events of 5
    // px zoom as much as one whole step, apart from the limits.
    view.zoomTo(lie().zoom * ZOOM_STEP ** -wheelSteps(event), fromMiddle(pointOf(event)));
  };

  const listeners = new AbortController();
  const { signal } = listeners;
  stage.addEventListener('pointerdown', handleDown, { signal });
  stage.addEventListener('pointermove', handleMove, { signal });
  stage.addEventListener('pointerup', handleUp, { signal });
  stage.addEventListener('pointercancel', handleUp, { signal });
  // handleWheel calls preventDefault, which has no effect in a passive listener.
  stage.addEventListener('wheel', handleWheel, { signal, passive: false });
  // Some browsers would otherwise zoom the whole page.
  stage.addEventListener('gesturestart', (event) => event.preventDefault(), { signal });
  return () => {
    listeners.abort();
    // A turn still waiting for the animation is made now, so no timer is left behind.
    settle?.();
  };
}

/** The meaning of a quick swipe: another item, or closing the viewer. */
export function readSwipe(dx: number, dy: number, durationMs: number): Turn | 'close' | null {
  if (durationMs > 450) return null;
  const [across, along] = [Math.abs(dx), Math.abs(dy)];
  // 60 px to the left and 10 px down in 200 ms give 1, the next item. Equal distances give null.
  if (across > along && across > 52) return dx < 0 ? 1 : -1;
  return along > across && along > 86 ? 'close' : null;
}

/** A mouse wheel sends whole steps. A touchpad sends many small parts of a step. */
function wheelSteps({ deltaY, deltaMode }: WheelEvent): number {
  // A pixel delta of 5 is 0.1 step; 100 px, or 3 lines, is one whole step.
  const isFine = deltaMode === WheelEvent.DOM_DELTA_PIXEL && Math.abs(deltaY) < 50;
  return isFine ? deltaY / 50 : Math.sign(deltaY);
}

const pointOf = ({ clientX, clientY }: MouseEvent): Point => ({ x: clientX, y: clientY });
const middleOf = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });
const distanceOf = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y);
