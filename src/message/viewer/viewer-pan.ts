import type { MediaSize } from '../media/media-geometry';

/** In pixels. */
export interface Point {
  x: number;
  y: number;
}

export interface ViewerSizes {
  stage: MediaSize;
  /** The size before zoom and rotation. */
  media: MediaSize;
}

/** Limits the movement of a zoomed picture, so that its edge never leaves the edge of the stage. */
export function clampViewerPan(pan: Point, zoom: number, rotation: number, { stage, media }: ViewerSizes): Point {
  if (zoom <= 1 || !stage.width || !stage.height || !media.width || !media.height) return { x: 0, y: 0 };
  const angle = (rotation * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const width = (media.width * cos + media.height * sin) * zoom;
  const height = (media.width * sin + media.height * cos) * zoom;
  return {
    x: limit(pan.x, Math.max(0, (width - stage.width) / 2)),
    y: limit(pan.y, Math.max(0, (height - stage.height) / 2)),
  };
}

export const limit = (value: number, most: number): number => Math.max(-most, Math.min(most, value));
