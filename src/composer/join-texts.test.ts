/*
 * Runs pairs of texts through the joining function and compares each result exactly, so the order
 * of the lines counts too.
 */
import { expect, test } from 'vitest';
import { joinTexts } from './join-texts';

// Lines match only from their start: "ок" stays beside "сок", while "хлеб" is dropped for "хлеб и
// соль" and the missing "сыр" goes above it.
test.each([
  { theirs: 'хлеб', own: 'сыр', joined: 'хлеб\nсыр', about: 'two texts' },
  { theirs: 'хлеб', own: 'хлеб и соль', joined: 'хлеб и соль', about: 'continued here' },
  { theirs: 'хлеб и соль', own: 'хлеб', joined: 'хлеб и соль', about: 'continued there' },
  { theirs: 'хлеб\nсыр', own: 'сыр\nхлеб', joined: 'сыр\nхлеб', about: 'joined on both devices at once' },
  { theirs: 'хлеб\nсыр', own: 'хлеб и соль', joined: 'сыр\nхлеб и соль', about: 'joined there, continued here' },
  { theirs: '', own: 'хлеб', joined: 'хлеб', about: 'sent there, written here' },
  { theirs: 'ок', own: 'сок', joined: 'ок\nсок', about: 'only part of a word' },
])('$about: "$theirs" and "$own"', ({ theirs, own, joined }) => {
  expect(joinTexts(theirs, own)).toBe(joined);
});
