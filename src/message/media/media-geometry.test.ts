/*
 * Checks how the shape and bubble width of media follow from their dimensions, where those are
 * read from, and which attachments count as visual or audio.
 */
import { expect, test } from 'vitest';
import type { Attachment } from '../../core/records/message';
import { isAudioAttachment, isVisualAttachment } from './attachment-kinds';
import { attachmentDimensions, mediaTargetWidthStyle, snapMediaRatio } from './media-geometry';

// 1000 / 3200 is 0.3125, nearest to 6 / 19. A zero width or infinite height gives the ratio 0,
// which falls back to 4 / 3.
test.each([
  [1920, 1080, 4 / 3],
  [1080, 1920, 9 / 16],
  [1000, 1000, 1],
  [1000, 3200, 6 / 19],
  [0, 100, 4 / 3],
  [100, Infinity, 4 / 3],
])('a picture of %i × %i gets the frame with the nearest shape', (width, height, ratio) => {
  expect(snapMediaRatio(width, height)).toBe(ratio);
});

test('tall pictures get narrow bubbles', () => {
  const widthOf = (width: number, height: number) =>
    (mediaTargetWidthStyle(width, height) as Record<string, string>)['--media-target-width'];
  // 520 × 3 / 4 is 390. For 9 / 16 the product is about 293, which is raised to the minimum of
  // 360.
  expect([widthOf(4, 3), widthOf(1, 1), widthOf(3, 4), widthOf(9, 16)]).toEqual(['520px', '520px', '390px', '360px']);
});

test('the dimensions of a file are read from several fields', () => {
  const measure = (meta: object) => attachmentDimensions({ meta } as Attachment);
  expect(measure({ w: 800, h: 600 })).toEqual({ width: 800, height: 600 });
  expect(measure({ media: { width: '800', h: 600 } })).toEqual({ width: 800, height: 600 });
  // Zero is not nullish, so `??` stops at `width` and never reaches `w`.
  expect(measure({ width: 0, w: 800, h: 600 })).toBeNull();
});

test('a video note is not part of an album, but a picture sent as a file is', () => {
  expect(isVisualAttachment({ kind: 'round', mime: 'video/mp4' })).toBe(false);
  expect(isVisualAttachment({ kind: 'voice', mime: 'video/webm' })).toBe(false);
  expect(isVisualAttachment({ kind: 'file', mime: 'image/png' })).toBe(true);
  expect(isAudioAttachment({ kind: 'file', mime: 'audio/mpeg' })).toBe(true);
});
