/*
 * Renders messages to static HTML on the server side of React and checks the markup as a string,
 * so no browser is involved and no effect runs. One helper fills in a minimal message, and a
 * second one picks the link cards out of the resulting HTML. The chat store is shared by the
 * tests: the secret chat that one of them adds stays there for those below it.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { useChatStore } from '../../core/stores/chat-store';
import { MessageContent } from './MessageContent';

/**
 * The given fields come last, so they override the defaults: `{ id: '6' }` replaces the id '5'.
 * The cast lets a test name only the fields that matter to it.
 */
const htmlOf = (fields: object, props: object = {}): string =>
  renderToStaticMarkup(<MessageContent msg={{ id: '5', kind: 'text', text: '', ...fields } as Message} {...props} />);

/** The addresses of the link cards that a message shows. */
const cardsOf = (fields: object, props?: object): string[] =>
  Array.from(htmlOf(fields, props).matchAll(/<a href="([^"]*)"[^>]*><span/g), ([, url = '']) => url);

const FILE = { kind: 'file', name: 'a.pdf' };
/**
 * The first address appears twice and punctuation directly follows the addresses. An exact match
 * therefore also shows that the comma is not taken into the link.
 */
const LINK = 'Смотри https://olha.example/stend, https://ya.example и https://olha.example/stend.';

test('only the first address of a text or album gets a card', () => {
  const card = ['https://olha.example/stend'];
  expect(cardsOf({ text: LINK })).toEqual(card);
  expect(cardsOf({ text: LINK, attachments: [FILE, FILE] })).toEqual(card);
  expect(cardsOf({ text: LINK, attachments: [FILE] })).toEqual([]);
  expect(cardsOf({ kind: 'photo', caption: LINK, attachments: [{ kind: 'photo' }] })).toEqual([]);
  expect(cardsOf({ text: LINK, linkPreviewDisabled: true })).toEqual([]);
  expect(cardsOf({ text: LINK }, { allowLinkPreviews: false })).toEqual([]);
});

test('addresses in code and spoilers get no card', () => {
  // `console.log` and `a.length` look like host names with a dot, so they would be easy to mistake
  // for links.
  expect(cardsOf({ text: '```js\nconsole.log(1)\n``` `a.length` ||https://secret.example||' })).toEqual([]);
  expect(cardsOf({ text: '`a.length` __https://olha.example__' })).toEqual(['https://olha.example']);
});

test('addresses in secret chats are never sent out', () => {
  // The chat holds message '5', the default id in `htmlOf`. That is how the chat is found below
  // when no `chatId` is passed, while message '6' belongs to no chat and keeps its card.
  const messages = [{ id: '5' }] as Message[];
  useChatStore.getState().upsertChat({ id: '9', kind: 'secret', messages } as Chat);
  expect(cardsOf({ text: LINK }, { chatId: '9' })).toEqual([]);
  expect(cardsOf({ text: LINK })).toEqual([]);
  expect(cardsOf({ id: '6', text: LINK })).toHaveLength(1);
});

// Size depends on the number of visible emoji, not of code points: the second text has three emoji
// made of several code points each, plus spaces and a line break, and is still large. A fourth
// emoji or a word brings back 18 pixels.
test.each([
  ['🎉', 64],
  [' 👨‍👩‍👧 🇷🇺\n👍🏽 ', 64],
  ['1️⃣2️⃣3️⃣4️⃣', 18],
  ['🎉 ура', 18],
])('the emoji of %j are %i pixels large', (text, size) => {
  expect(htmlOf({ text })).toContain(`width:${size}px`);
});

test('characters that are letters by default stay letters', () => {
  expect(htmlOf({ text: '© 2024 ™ →' })).not.toContain('<img');
});

test('a poll says whether votes are public, how many there are, and that it is closed', () => {
  const poll = { id: 1, question: 'Когда?', anonymous: true, allowRevote: true, multiple: false, myOptionIds: [2] };
  const options = [
    { id: 1, text: 'Завтра', votes: 1 },
    { id: 2, text: 'Сегодня', votes: 2 },
  ];
  // One and two votes give a total of 3, hence 33% and 67% below.
  const html = htmlOf({ kind: 'poll', poll: { ...poll, options, closedAt: '2024-05-01' } });
  expect(html).toContain('Анонимное голосование · 3 голоса · Завершён');
  expect(html).toMatch(/disabled="" [^>]*><span[^>]*>Завтра<\/span><span[^>]*><span>33%/);
  expect(html).toMatch(/aria-pressed="true"[^>]*><span[^>]*>Сегодня<\/span>.*67%/);
  expect(htmlOf({ kind: 'poll' })).toBe('📊 Опрос');
});

test('a message without the data for its kind is shown as text', () => {
  expect(htmlOf({ kind: 'contact', text: 'Анна' })).toContain('>Анна</div>');
  expect(htmlOf({ kind: 'contact', contact: { userId: '7' } })).toMatch(/<b>Контакт<\/b>.*Открыть чат/);
});
