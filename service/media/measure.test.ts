/*
 * Runs measure on sample files of several types and compares the whole result, where durations may
 * differ a little and the PDF announced as audio must give an empty object.
 */
import { expect, it } from 'vitest';
import { filePath } from '../demo/attachments.ts';
import { measure } from './measure.ts';

// The second argument of closeTo counts decimal digits: 12 with 0 digits accepts a difference
// below 0.5, and 14.9 with 1 digit one below 0.05.
it.each([
  ['photos/shore.jpg', 'image/jpeg', { width: 1280, height: 960 }],
  ['photos/waves.gif', 'image/gif', { width: 240, height: 135 }],
  ['videos/ferry.mp4', 'video/mp4', { width: 1280, height: 720, duration: expect.closeTo(12, 0) }],
  ['sounds/tune.mp3', 'audio/mpeg', { duration: expect.closeTo(14.9, 1) }],
  ['sounds/sunrise.ogg', 'audio/ogg', { duration: expect.closeTo(4.44, 1) }],
  // Browser recordings do not contain their duration.
  ['sounds/note.webm', 'audio/webm', { duration: expect.closeTo(4.44, 1) }],
  ['documents/sign.pdf', 'audio/mpeg', {}],
])('measures %s', async (file, mime, measures) => {
  expect(await measure(filePath(file), mime)).toEqual(measures);
});
