/*
 * Checks how a found text is cut around the searched words, and which text of a voice message
 * counts as found.
 */
import { expect, test, vi } from 'vitest';
import type { Message } from '../../core/records/message';
import { snippetOf, textWith } from './search-snippet';

// The expected lengths follow the limits in snippetOf: 20 before, 60 after, 80 without a match.
// The owl takes two UTF-16 units, so the match starts at 21 and the cut at 1 splits the emoji; its
// leftover half must go.
test.each([
  ['near the start', 'Серый ясень', 'ЯСЕН', { before: 'Серый ', match: 'ясен', after: 'ь' }],
  [
    'far inside',
    `${'а'.repeat(100)}ясень${'б'.repeat(100)}`,
    'ясень',
    { before: 'а'.repeat(20), match: 'ясень', after: 'б'.repeat(60) },
  ],
  ['in the name of a file only', 'в'.repeat(90), 'ясень', { before: 'в'.repeat(80), match: '', after: '' }],
  ['after half an emoji', `🦉${'а'.repeat(19)}ясень`, 'ясень', { before: 'а'.repeat(19), match: 'ясень', after: '' }],
] as const)('words found %s', (_place, text, words, snippet) => {
  expect(snippetOf(text, words)).toEqual(snippet);
});

test('a recording is found by its words, whether the service or this device has recognised them', () => {
  // Only recording 7 has a transcript on the device. Recording 6 has none, and 8 carries its own.
  vi.stubGlobal('localStorage', { getItem: (key: string) => (key === 'voice-stt:7' ? 'Приходи в Маяк' : null) });
  const voice = (id: string, transcription?: string) =>
    textWith('маяк', { id, kind: 'voice', text: '', attachments: [{ kind: 'voice', transcription }] } as Message);
  expect([voice('6'), voice('7'), voice('8', 'Маяк закрыт')]).toEqual([undefined, 'Приходи в Маяк', 'Маяк закрыт']);
  vi.unstubAllGlobals();
});
