import { expect, test } from 'vitest';
import { snippetOf } from './search-snippet';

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
