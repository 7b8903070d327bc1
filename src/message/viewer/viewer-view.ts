/** How the viewer's picture lies on the screen: its size, its place and its turn. */

import { createStore, type StoreApi } from 'zustand';
import { clampViewerPan, type Point, type ViewerSizes } from './viewer-pan';

export interface ViewerLie {
  zoom: number;
  /** In degrees, to the left. It goes on past a whole turn, so that every turn is seen as one. */
  rotation: number;
  pan: Point;
  /** Fingers move the picture: it follows them without delay. */
  isMoving: boolean;
  /** How far the row of pictures is pulled aside, in pixels. */
  stripOffset: number;
  /** The row glides to where it will rest. */
  isSettling: boolean;
}

export interface ViewerView {
  state: StoreApi<ViewerLie>;
  /** Names the element in which the picture lies; what is moved there carries `data-viewed`. */
  setStage: (stage: HTMLElement | null) => void;
  reset: () => void;
  /** Zooms, and keeps the given point (from the middle of the stage) where it is. */
  zoomTo: (zoom: number, around?: Point) => void;
  moveBy: (dx: number, dy: number) => void;
  /** Puts the picture where two fingers hold it. */
  place: (zoom: number, pan: Point) => void;
  turnLeft: () => void;
  /** After its size or that of the stage has changed. */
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

/** Where a picture lies after it has grown by `growth`, when what was at `from` is to be at `to`. */
export const panAround = (from: Point, to: Point, pan: Point, growth: number): Point => ({
  x: to.x - (from.x - pan.x) * growth,
  y: to.y - (from.y - pan.y) * growth,
});

/** Whether anything but its usual place and size has been given to a picture. */
export const isChanged = ({ zoom, rotation, pan }: ViewerLie): boolean =>
  Math.abs(zoom - 1) > 0.001 || rotation % 360 !== 0 || Math.abs(pan.x) > 0.5 || Math.abs(pan.y) > 0.5;
