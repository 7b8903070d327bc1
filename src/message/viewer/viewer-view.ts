/** The zoom, position and rotation of the picture in the viewer. */

import { createStore, type StoreApi } from 'zustand';
import { clampViewerPan, type Point, type ViewerSizes } from './viewer-pan';

export interface ViewerLie {
  zoom: number;
  /**
   * In degrees, counter-clockwise. The value continues beyond a full turn, so that the animation never turns backwards.
   */
  rotation: number;
  pan: Point;
  /** True while fingers move the picture. Then there is no animation. */
  isMoving: boolean;
  /** How far the row of pictures is moved sideways, in pixels. */
  stripOffset: number;
  /** True while the row moves to its final position. */
  isSettling: boolean;
}

export interface ViewerView {
  state: StoreApi<ViewerLie>;
  /** Sets the element that contains the picture. The moved element inside has `data-viewed`. */
  setStage: (stage: HTMLElement | null) => void;
  reset: () => void;
  /** Zooms around a point, which stays in place. The point is relative to the middle of the stage. */
  zoomTo: (zoom: number, around?: Point) => void;
  moveBy: (dx: number, dy: number) => void;
  /** Sets zoom and position while two fingers move the picture. */
  place: (zoom: number, pan: Point) => void;
  turnLeft: () => void;
  /** Corrects the position after the size of the picture or the stage has changed. */
  keepInside: () => void;
}

const MAX_ZOOM = 6;
export const ZOOM_STEP = 1.22;

const MIDDLE: Point = { x: 0, y: 0 };
const AT_REST: ViewerLie = {
  zoom: 1,
  rotation: 0,
  pan: MIDDLE,
  isMoving: false,
  stripOffset: 0,
  isSettling: false,
};

export function createViewerView(): ViewerView {
  let stage: HTMLElement | null = null;
  const state = createStore<ViewerLie>(() => AT_REST);
  const { getState: lie, setState } = state;

  const place = (wanted: number, pan: Point) => {
    const zoom = clampZoom(wanted);
    const inside = clampViewerPan(pan, zoom, lie().rotation, measure(stage));
    const isSame = inside.x === lie().pan.x && inside.y === lie().pan.y;
    setState({ zoom, pan: isSame ? lie().pan : inside });
  };

  return {
    state,
    setStage: (element) => {
      stage = element;
    },
    place,
    reset: () => setState(AT_REST),
    zoomTo: (wanted, around = MIDDLE) => {
      const zoom = clampZoom(wanted);
      place(zoom, panAround(around, around, lie().pan, zoom / lie().zoom));
    },
    moveBy: (dx, dy) => place(lie().zoom, { x: lie().pan.x + dx, y: lie().pan.y + dy }),
    turnLeft: () => {
      setState({ rotation: lie().rotation - 90 });
      place(lie().zoom, lie().pan);
    },
    keepInside: () => place(lie().zoom, lie().pan),
  };
}

function measure(stage: HTMLElement | null): ViewerSizes {
  const viewed = stage?.querySelector<HTMLElement>('[data-viewed]');
  return {
    stage: { width: stage?.clientWidth ?? 0, height: stage?.clientHeight ?? 0 },
    media: { width: viewed?.offsetWidth ?? 0, height: viewed?.offsetHeight ?? 0 },
  };
}

export const clampZoom = (zoom: number): number => Math.max(1, Math.min(MAX_ZOOM, zoom));

/** The position of a picture that has grown by `growth`, when its point at `from` has to move to `to`. */
export const panAround = (from: Point, to: Point, pan: Point, growth: number): Point => ({
  x: to.x - (from.x - pan.x) * growth,
  y: to.y - (from.y - pan.y) * growth,
});

/** Whether the picture is zoomed, moved or turned. */
export const isChanged = ({ zoom, rotation, pan }: ViewerLie): boolean =>
  Math.abs(zoom - 1) > 0.001 || rotation % 360 !== 0 || Math.abs(pan.x) > 0.5 || Math.abs(pan.y) > 0.5;
