/*
 * Pins down the names of saved files: a given name is kept, and a missing or blank one is built
 * from the kind, the message id and the number of the file.
 */
import { expect, test } from 'vitest';
import type { Message } from '../../core/records/message';
import { attachmentDownloadName, voiceDownloadName } from './download-names';

// The round video expects mp4 although its address ends in webm, and the last row expects a
// lower-case extension without the query.
test.each([
  [{ kind: 'photo', name: 'Озеро.jpg', mime: 'image/png' }, 'Озеро.jpg'],
  [{ kind: 'photo', name: ' ', mime: 'image/png' }, 'photo-42-1.png'],
  [{ kind: 'photo', url: '/media/7' }, 'photo-42-1.jpg'],
  [{ kind: 'round', url: '/a.webm' }, 'round-42-1.mp4'],
  [{ kind: 'file', url: '/x.bin' }, 'file-42-1'],
  [{ kind: 'music', url: '/a.OGG?sig=1' }, 'music-42-1.ogg'],
])('a file named %j is saved as %s', (file, name) => {
  expect(attachmentDownloadName(file, '42')).toBe(name);
});

test('a voice message is named by its number', () => {
  const voice = (fields: Partial<Message>) => voiceDownloadName({ id: '7', ...fields } as Message);
  expect(voice({ mediaUrl: '/a.ogg?sig=1' })).toBe('voice-7.ogg');
  expect(voice({})).toBe('voice-7.m4a');
});
