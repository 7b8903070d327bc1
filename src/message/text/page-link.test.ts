/*
 * Checks which address `findPageLink` picks from a text, and whether it was a shown link or only a
 * guessed site name.
 */
import { expect, test } from 'vitest';
import { findPageLink } from './page-link';

const PAGE = 'https://olha.example/x';

test.each([
  `«${PAGE}»`,
  `${PAGE}…`,
  `**${PAGE}**`,
  `_См. ${PAGE}_, и https://b.example`,
  `[сюда](${PAGE})`,
  `anna@b.example, ${PAGE}`,
  `Node.js: ${PAGE}`,
  `Node.js\`\`\`1\`\`\`${PAGE}`,
  `\`a.example\` ||https://b.example|| ${PAGE}`,
])('the card under %j leads to its link', (text) => {
  expect(findPageLink(text)).toEqual({ url: PAGE, isGuess: false });
});

// An undefined address means that null is expected: "1.2.3" does not end in two or more letters.
test.each([
  ['Смотри olha.example/x!', PAGE],
  ['«olha.example».', 'https://olha.example'],
  ['report.pdf', 'https://report.pdf'],
  ['anna.petrova-1@mail.example или @ivan.petrov', undefined],
  ['Привет.Как дела? 1.2.3', undefined],
])('%j may name a page', (text, url) => {
  expect(findPageLink(text)).toEqual(url ? { url, isGuess: true } : null);
});
