/** Rules for cropping a picture, and for the format of the result. */

const MIN_ZOOM = 1;
const MAX_ZOOM = 4.5;
export const ZOOM_RANGE = { min: MIN_ZOOM, max: MAX_ZOOM, step: 0.05 };

export const keepInZoomRange = (zoom: number): number => Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, zoom));

/** A turn of the wheel changes the zoom by the same factor at every zoom level. */
export const zoomByWheel = (zoom: number, deltaY: number): number => keepInZoomRange(zoom * Math.exp(-deltaY / 300));

/** The side of the cropped square. Some of the picture stays visible around it. */
export function cropSideFor(width: number, height: number): number {
  const room = Math.min(width, height);
  return room > 0 ? Math.floor(Math.min(room, Math.max(140, room - 40))) : 140;
}

/** GIF becomes another format: browsers cannot write it, and a profile picture has only one frame. */
export function outputOf({ type }: Blob): { type: string; name: string } {
  if (type === 'image/png') return { type, name: 'avatar.png' };
  if (type === 'image/webp') return { type, name: 'avatar.webp' };
  return { type: 'image/jpeg', name: 'avatar.jpg' };
}
