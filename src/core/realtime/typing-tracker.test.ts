/*
 * Runs the tracker on fake time and records each call of its callback, so the expected lists also
 * prove that an unchanged action is not shown again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTypingTracker, type TypingAction } from './typing-tracker';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function track() {
  const shown: [string, TypingAction | null][] = [];
  return { shown, tracker: createTypingTracker((chatId, action) => shown.push([chatId, action])) };
}

test('a person who keeps typing is shown once, and disappears 6.5 s after the last event', () => {
  const { shown, tracker } = track();
  tracker.start('7', '1', undefined);
  vi.advanceTimersByTime(4000);
  tracker.start('7', '1', undefined);
  // The second event at 4000 ms moves the deadline from 6500 to 10500, and this stops at 10499.
  vi.advanceTimersByTime(6499);
  expect(shown).toEqual([['7', 'typing']]);
  vi.advanceTimersByTime(1);
  expect(shown).toEqual([
    ['7', 'typing'],
    ['7', null],
  ]);
});

test('a recording replaces typing until it ends', () => {
  const { shown, tracker } = track();
  tracker.start('7', '1', 'typing');
  tracker.start('7', '2', 'recording_voice');
  // An unknown action counts as typing, so person 3 changes nothing while 2 is recording.
  tracker.start('7', '3', 'dancing');
  tracker.stop('7', '2');
  expect(shown).toEqual([
    ['7', 'typing'],
    ['7', 'recording_voice'],
    ['7', 'typing'],
  ]);
});

test('a lost connection clears every chat and leaves no timer behind', () => {
  const { shown, tracker } = track();
  tracker.start('7', '1', undefined);
  tracker.start('8', '2', 'recording_round');
  tracker.clear();
  // The first two entries come from the starts.
  expect(shown.slice(2)).toEqual([
    ['7', null],
    ['8', null],
  ]);
  expect(vi.getTimerCount()).toBe(0);
});
