/*
 * Checks the two pure functions behind the polling: the pause before the next poll, and the patch
 * that puts a processed file into its message. The cases start no timer and send no request; they
 * only compare return values.
 */
import { expect, test } from 'vitest';
import type { Message } from '../core/records/message';
import { mediaStatusPatch, pollDelay } from './media-status-polling';

test('polls become less frequent with time, and even less after failures', () => {
  const delays = (calls: [number, number][]) => calls.map(([successes, failures]) => pollDelay(successes, failures));
  // Twelve successes make one step: 11 still give 5000 ms, 12 give 10,000 and 24 give 15,000. 500
  // would give 5000 * 42 = 210,000 and are cut to the limit.
  expect(
    delays([
      [1, 0],
      [11, 0],
      [12, 0],
      [24, 0],
      [500, 0],
    ]),
  ).toEqual([5000, 5000, 10_000, 15_000, 60_000]);
  // One failure is enough for the successes to stop counting: [3, 3] gives 5000 * 8 = 40,000. Four
  // failures would give 80,000, so the limit applies from there on.
  expect(
    delays([
      [0, 1],
      [0, 2],
      [3, 3],
      [0, 4],
      [0, 9],
    ]),
  ).toEqual([10_000, 20_000, 40_000, 60_000, 60_000]);
});

const URL_BEFORE = 'https://media.example/raw.mov';
const URL_AFTER = 'https://media.example/ready.mp4';
const message = {
  id: '7',
  mediaUrl: URL_BEFORE,
  file: { name: 'Море', size: '9 КБ', url: URL_BEFORE },
  attachments: [
    { kind: 'video', url: URL_BEFORE, size: 9, mime: 'video/quicktime', meta: { backgroundProcessing: true } },
  ],
} as unknown as Message;
/**
 * The id is a number here and a string in the message, so a match depends on the conversion in
 * mediaStatusPatch.
 */
const entry = { messageId: 7, url: URL_BEFORE, size: 9, mime: 'video/quicktime', meta: { backgroundProcessing: true } };

test('a processed file replaces the raw one everywhere in its message', () => {
  const ready = {
    ...entry,
    downloadUrl: URL_AFTER,
    size: 4,
    mime: 'video/mp4',
    meta: { backgroundProcessing: false, width: 2 },
  };
  expect(mediaStatusPatch(message, [ready])).toEqual({
    mediaUrl: URL_AFTER,
    file: { name: 'Море', size: '9 КБ', url: URL_AFTER },
    attachments: [
      {
        kind: 'video',
        url: URL_AFTER,
        downloadUrl: URL_AFTER,
        size: 4,
        sizeBytes: 4,
        mime: 'video/mp4',
        meta: { backgroundProcessing: false, width: 2 },
      },
    ],
  });
});

test.each([
  ['the same state', entry],
  ['a size that is none', { ...entry, downloadUrl: URL_AFTER, size: -1 }],
  ['another message', { ...entry, messageId: 8, size: 4 }],
  ['another file', { ...entry, url: URL_AFTER, size: 4 }],
])('%s changes nothing', (_case, news) => expect(mediaStatusPatch(message, [news])).toBeNull());
