/*
 * Checks mergeTexts on tiny HTML texts whose letters stand for paragraphs or words, first with one
 * earlier text and then with two from which it has to choose.
 */
import { expect, test } from 'vitest';
import { mergeTexts } from './merge-texts';

const text = (...paragraphs: string[]) => paragraphs.map((paragraph) => `<p>${paragraph}</p>`).join('');
const list = (...items: string[]) => `<ul>${items.map((item) => `<li><p>${item}</p></li>`).join('')}</ul>`;

// After the name come base, own, theirs and the result. Where both insert at the same place,
// theirs comes first.
test.each([
  ['both write at the end', text('а'), text('а', 'б'), text('а', 'в'), text('а', 'в', 'б')],
  ['one continues the last paragraph', text('а'), text('а и б'), text('а', 'в'), text('а и б', 'в')],
  [
    'one deletes what the other leaves',
    text('а', 'б', 'в'),
    text('б', 'в'),
    text('а', 'б', 'в', 'г'),
    text('б', 'в', 'г'),
  ],
  ['both begin an empty note', '', text('а'), text('б'), text('б', 'а')],
  ['both add to a list', list('а'), list('а', 'б'), list('а', 'в'), list('а', 'в', 'б')],
  ['both continue one paragraph', text('а'), text('а б'), text('а в'), text('а в б')],
  ['both change one word', text('а', 'б'), text('а!', 'б'), text('а?', 'б'), text('а!', 'б')],
])('%s', (_, base, own, theirs, merged) => {
  expect(mergeTexts([base], own, theirs)).toBe(merged);
});

test('a text that was sent without an answer, and continued elsewhere, is not added twice', () => {
  // Theirs, 'а б в', is 2 parts away from 'а б' (a space and a word) but 4 from 'а', so 'а б' is
  // the base. From 'а', both would have added 'б', giving 'а б в б'.
  const bases = [text('а'), text('а б')];
  expect(mergeTexts(bases, text('а б'), text('а б в'))).toBe(text('а б в'));
  expect(mergeTexts(bases, text('а б г'), text('а б в'))).toBe(text('а б в г'));
});
