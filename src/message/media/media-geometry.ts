/** How large media are on screen. The service names their measures, so that nothing moves when they load. */

import type { CSSProperties } from 'react';
import type { Attachment } from '../../core/records/message';
import { asRecord, toNumber } from '../../core/text/values';

export interface MediaSize {
  width: number;
  height: number;
}

/** Frames come in few shapes, so that pictures below each other look like a series. Wider ones get bars. */
const FRAME_RATIOS = [6 / 19, 9 / 16, 3 / 4, 1, 4 / 3] as const;
const USUAL_RATIO = 4 / 3;
const MIN_TARGET_WIDTH = 360;
const MAX_TARGET_WIDTH = 520;

/** The measures of a picture or film; null while nobody knows them. */
export function attachmentDimensions({ meta }: Pick<Attachment, 'meta'>): MediaSize | null {
  const media = asRecord(meta?.media);
  const width = toNumber(meta?.width ?? meta?.w ?? media.width ?? media.w);
  const height = toNumber(meta?.height ?? meta?.h ?? media.height ?? media.h);
  return width > 0 && height > 0 ? { width, height } : null;
}

/** The shape of frame that fits a picture best. */
export function snapMediaRatio(width: number, height: number): number {
  const ratio = width / height;
  if (!(width > 0 && height > 0 && Number.isFinite(ratio) && ratio > 0)) return USUAL_RATIO;
  const distance = (frame: number) => Math.abs(Math.log(frame / ratio));
  return FRAME_RATIOS.reduce((best, frame) => (distance(frame) < distance(best) ? frame : best));
}

export function mediaFrameStyle(width: number, height: number): CSSProperties {
  const ratio = String(snapMediaRatio(width, height));
  return { aspectRatio: ratio, '--media-frame-ratio': ratio, minHeight: 0 } as CSSProperties;
}

/** How wide the bubble of a picture wants to be: tall ones get narrow bubbles. */
export function mediaTargetWidthStyle(width: number, height: number): CSSProperties {
  const ratio = snapMediaRatio(width, height);
  const target = Math.max(MIN_TARGET_WIDTH, Math.min(MAX_TARGET_WIDTH, Math.round(MAX_TARGET_WIDTH * ratio)));
  return { '--media-target-width': `${target}px`, '--media-ratio': String(ratio) } as CSSProperties;
}

/** Whether two measures are those of one shape, give or take what nobody sees. */
export const isSameShape = (a: MediaSize, b: MediaSize): boolean =>
  Math.abs((a.width * b.height) / (a.height * b.width) - 1) < 0.01;
