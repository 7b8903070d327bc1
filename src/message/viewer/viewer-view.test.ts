/*
 * Checks the arithmetic behind the viewer: how far a zoomed picture may move, how zoom keeps a
 * point fixed, and how finger movements become page turns, a close or seconds of film. The caption
 * and date helpers of a viewed item are tested here too. Plain objects with sizes stand in for DOM
 * elements, so no layout is needed.
 */
import { expect, test } from 'vitest';
import { swipeSeconds } from './use-swipe-seek';
import { isLongCaption, sentAtLabel } from './viewed-item';
import { readSwipe } from './viewer-gestures';
import { clampViewerPan } from './viewer-pan';
import { createViewerView } from './viewer-view';

const sizes = { stage: { width: 1000, height: 600 }, media: { width: 800, height: 600 } };
const element = ({ width, height }: { width: number; height: number }) => ({
  clientWidth: width,
  clientHeight: height,
  offsetWidth: width,
  offsetHeight: height,
});

test('a zoomed picture can be moved up to its edges, even when it is turned on its side', () => {
  const far = { x: -9999, y: 9999 };
  expect(clampViewerPan(far, 1, 0, sizes)).toEqual({ x: 0, y: 0 });
  // Doubled, the picture is 1600 by 1200 on a stage of 1000 by 600, so 300 pixels hang over on
  // each side.
  expect(clampViewerPan(far, 2, 0, sizes)).toEqual({ x: -300, y: 300 });
  // On its side it is 1200 by 1600, which leaves 100 and 500. Rounding is needed because the
  // cosine of 90 degrees is not exactly zero in floating point.
  const turned = clampViewerPan(far, 2, -90, sizes);
  expect([turned.x, turned.y].map(Math.round)).toEqual([-100, 500]);
});

test('the point under the pointer stays in place while the picture grows', () => {
  const view = createViewerView();
  const stage = { ...element(sizes.stage), querySelector: () => element({ width: 1000, height: 600 }) };
  view.setStage(stage as unknown as HTMLElement);
  const pointer = { x: 200, y: -100 };
  const below = () => {
    const { zoom, pan } = view.state.getState();
    return [(pointer.x - pan.x) / zoom, (pointer.y - pan.y) / zoom].map(Math.round);
  };
  for (const zoom of [1.22, 3, 6, 99]) {
    view.zoomTo(zoom, pointer);
    expect(below()).toEqual([200, -100]);
  }
  // The last step asked for 99, but zoom stops at 6, and the pan must be computed from that
  // limited value.
  expect(view.state.getState().zoom).toBe(6);
  view.zoomTo(0.2, pointer);
  expect(view.state.getState()).toMatchObject({ zoom: 1, pan: { x: 0, y: 0 } });
});

test.each([
  [-60, 10, 300, 1],
  [60, 10, 300, -1],
  [-60, 10, 500, null],
  [40, 10, 300, null],
  [10, -90, 300, 'close'],
  [10, 80, 300, null],
])('a swipe by %i, %i in %i ms: %s', (dx, dy, duration, result) => {
  expect(readSwipe(dx, dy, duration)).toBe(result);
});

test.each([
  [30, 0, 400, 0],
  [40, 0, 400, 6],
  [-200, 10, 400, -30],
  [40, 0, 1000, 5],
  [50, 60, 400, 0],
])('a swipe by %i, %i over a film %i wide moves it %i s', (dx, dy, width, seconds) => {
  expect(swipeSeconds(dx, dy, width)).toBe(seconds);
});

test('only long captions are folded', () => {
  // An emoji takes two UTF-16 units, so 140 of them have a length of 280 and must still count as
  // short.
  expect(['😀'.repeat(140), '😀'.repeat(141), 'а\nб', 'а\nб\nв'].map(isLongCaption)).toEqual([
    false,
    true,
    false,
    true,
  ]);
});

test('the time of a message has the date and the hour', () => {
  expect(sentAtLabel('2026-03-05T14:07:00')).toBe('5 марта в 14:07');
  expect(sentAtLabel('вчера')).toBe('');
});
