/*
 * Checks how addStretch joins loaded stretches and how endAt closes the newest one. Stretches are
 * written as short strings, which read and write turn into objects and back, so that a row shows
 * the loaded list, the added page and the expected list.
 */
import { expect, test } from 'vitest';
import { addStretch, endAt, type Stretch } from './loaded-stretches';

/** "100-150 c" begins at 100, ends at 150 and has the cursor c. "100- c" has no end: it contains the newest message. */
const read = (text: string): Stretch => {
  const [, oldestId = '', newestId, cursor] = /^(\d+)-(\d*)(?: (\w+))?$/.exec(text) ?? [];
  return { oldestId, newestId: newestId || null, cursor: cursor ?? null };
};
const write = ({ oldestId, newestId, cursor }: Stretch) => `${oldestId}-${newestId ?? ''}${cursor ? ` ${cursor}` : ''}`;

// A joined stretch keeps the cursor of its older side. When 100-121 b is added to 80-120 x and
// 121- a, it touches both, so the result starts at 80, keeps x and has no end.
test.each([
  ['the first page', [], '951- a', ['951- a']],
  ['the page before it', ['951- a'], '901-951 b', ['901- b']],
  ['an old message far away', ['951- a'], '80-120 x', ['80-120 x', '951- a']],
  ['a page that reaches the old message', ['80-120 x', '121- a'], '100-121 b', ['80- x']],
  ['a page that closes one of two gaps', ['8-12 x', '80-120 y', '951- a'], '110-960 b', ['8-12 x', '80- y']],
  ['messages that are loaded already', ['80- a'], '90-100 b', ['80- a']],
  ['the start of the history', ['951- a'], '1-951', ['1-']],
  ['ids of more digits than before', ['99-99 a', '1001- b'], '100-140 c', ['99-99 a', '100-140 c', '1001- b']],
])('%s', (_case, loaded, added, expected) => {
  expect(addStretch(loaded.map(read), read(added)).map(write)).toEqual(expected);
});

test('the newest stretch ends at its last message, or where it began if that is gone', () => {
  const loaded = ['80-120 x', '951- a'].map(read);
  expect(['970', '900'].map((newestId) => endAt(loaded, newestId).map(write))).toEqual([
    ['80-120 x', '951-970 a'],
    ['80-120 x', '951-951 a'],
  ]);
});
