/** Computes the size of media on screen. The service sends their dimensions, so nothing moves when they load. */

import type { CSSProperties } from 'react';
import type { Attachment } from '../../core/records/message';
import { asRecord, toNumber } from '../../core/text/values';

export interface MediaSize {
  width: number;
  height: number;
}

/** Only these few shapes exist, so that pictures below each other look uniform. Wider pictures get bars. */
const FRAME_RATIOS = [6 / 19, 9 / 16, 3 / 4, 1, 4 / 3] as const;
const USUAL_RATIO = 4 / 3;
const MIN_TARGET_WIDTH = 360;
const MAX_TARGET_WIDTH = 520;

/** The dimensions of a picture or video; null while they are unknown. */
export function attachmentDimensions({ meta }: Pick<Attachment, 'meta'>): MediaSize | null {
  const media = asRecord(meta?.media);
  const width = toNumber(meta?.width ?? meta?.w ?? media.width ?? media.w);
  const height = toNumber(meta?.height ?? meta?.h ?? media.height ?? media.h);
  return width > 0 && height > 0 ? { width, height } : null;
}

/** The frame shape that is closest to a picture. */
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

/** The preferred width of a picture's bubble. Tall pictures get narrow bubbles. */
export function mediaTargetWidthStyle(width: number, height: number): CSSProperties {
  const ratio = snapMediaRatio(width, height);
  const target = Math.max(MIN_TARGET_WIDTH, Math.min(MAX_TARGET_WIDTH, Math.round(MAX_TARGET_WIDTH * ratio)));
  return { '--media-target-width': `${target}px`, '--media-ratio': String(ratio) } as CSSProperties;
}

/** Whether two sizes have the same shape, apart from invisible differences. */
export const isSameShape = (a: MediaSize, b: MediaSize): boolean =>
  Math.abs((a.width * b.height) / (a.height * b.width) - 1) < 0.01;
