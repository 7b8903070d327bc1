/*
 * Checks with small HTML texts how two versions of one base are merged, and how a text is
 * recognised as already stored. The expected results are exact strings, so the order of the blocks
 * and the spaces between words count too.
 */
import { expect, test } from 'vitest';
import { holdsChanges, mergeTexts } from './merge-texts';

const text = (...paragraphs: string[]) => paragraphs.map((paragraph) => `<p>${paragraph}</p>`).join('');
/**
 * Each item wraps a paragraph, yet the merge must treat the whole item as one block.
 */
const list = (...items: string[]) => `<ul>${items.map((item) => `<li><p>${item}</p></li>`).join('')}</ul>`;

// The columns are base, own, theirs and the result. Where both sides add at the same place, theirs
// comes first: "кот" changed to "котик" here and "пёс" there gives "пёс котик", with a space put
// in so that the words do not run together.
test.each([
  ['both write at the end', text('а'), text('а', 'б'), text('а', 'в'), text('а', 'в', 'б')],
  ['one continues the last paragraph', text('а'), text('а и б'), text('а', 'в'), text('а и б', 'в')],
  ['one deletes what the other leaves', text('а', 'б'), text('б'), text('а', 'б', 'в'), text('б', 'в')],
  ['one deletes what the other continues', text('а', 'б'), text('б'), text('а в', 'б'), text('а в', 'б')],
  [
    'both change several places',
    text('а', 'б', 'в'),
    text('я а', 'б', 'в', 'г'),
    text('а', 'б и', 'в'),
    text('я а', 'б и', 'в', 'г'),
  ],
  ['both begin an empty note', '', text('а'), text('б'), text('б', 'а')],
  ['both add to a list', list('а'), list('а', 'б'), list('а', 'в'), list('а', 'в', 'б')],
  ['both continue one paragraph', text('а'), text('а б'), text('а в'), text('а в б')],
  ['both change one word', text('кот'), text('котик'), text('пёс'), text('пёс котик')],
  ['both make the same change', text('а'), text('а', 'б'), text('а', 'б', 'в'), text('а', 'б', 'в')],
  [
    'one makes bold what the other makes a list',
    text('а'),
    text('<strong>а</strong>'),
    list('а'),
    list('<strong>а</strong>'),
  ],
  [
    'one removes several lines, of which the other strikes one out',
    list('а', 'б', 'в', 'г'),
    list('а', '<s>б</s>', 'в', 'г'),
    list('г'),
    list('<s>б</s>', 'г'),
  ],
  [
    'one writes all anew while the other changes a line',
    text('а', 'б к', 'в'),
    text('а', '<s>б к</s>', 'в'),
    text('г д'),
    text('г д', '<s>б к</s>'),
  ],
  ['one removes lines, and both have the same new one', list('а', 'б'), list('в', 'г', 'б'), list('в'), list('в', 'г')],
])('%s', (_, base, own, theirs, merged) => {
  expect(mergeTexts(base, own, theirs)).toBe(merged);
});

// The columns are base, sent, current and the answer. Added words decide first, then added tags,
// and removals only if nothing was added: after "а б" was cut to "а", a current "а б в" still has
// its "б", so the answer is no.
test.each([
  ['the words are there, although the text went on', text('а'), text('а б'), text('в', 'а б г'), true],
  ['the words are missing', text('а'), text('а б'), text('а в'), false],
  ['a removed word is still there', text('а б'), text('а'), text('а б в'), false],
  ['a removed word is gone', text('а б'), text('а'), text('а в'), true],
  ['a new format is missing', text('а'), text('<em>а</em>'), text('а б'), false],
])('whether a text without an answer was stored: %s', (_, base, sent, current, isHeld) => {
  // The arguments run in the opposite order to the columns.
  expect(holdsChanges(current, sent, base)).toBe(isHeld);
});
