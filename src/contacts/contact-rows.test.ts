/*
 * Checks the path from chats, phone contacts and service results to the rows on screen: removing
 * duplicates, matching, grouping and sorting. Small builders fill in complete records, so each
 * test states only the fields that matter to it.
 */
import { expect, test } from 'vitest';
import type { Chat } from '../core/records/chat';
import { createPeerPlaceholder } from '../core/records/peer-placeholder';
import type { SearchEntry } from '../core/records/user';
import { contactsFromChats, contactMatchesQuery, groupByLetter, listContactRows, listFoundRows } from './contact-rows';

/**
 * The placeholder supplies the required fields. Its id must be replaced, because contactsFromChats
 * leaves out chats with a placeholder id.
 */
const chat = (id: string, name: string, about: Partial<Chat> = {}): Chat => ({
  ...createPeerPlaceholder(`p${id}`, { name }),
  id,
  ...about,
});
const found = (id: string, about: Partial<SearchEntry>): SearchEntry => ({
  id,
  kind: 'user',
  name: id,
  username: '',
  official: false,
  verified: false,
  projectOfficial: false,
  ...about,
});
const names = (rows: readonly { name: string }[]) => rows.map(({ name }) => name);

test('a person with several chats or one number in several chats is listed once', () => {
  // The first chat of a person wins: 2 repeats the peerId of 1, and 4 has the number of 3 in
  // another notation. The short number 112 gives no key to compare, so 5 and 6 both stay. The
  // group and the untouched placeholder are dropped.
  const contacts = contactsFromChats([
    chat('1', 'Яна', { peerId: '5' }),
    chat('2', 'Яна, секретно', { peerId: '5', kind: 'secret' }),
    chat('3', 'Борис', { phone: '+7 900 000-00-41' }),
    chat('4', 'Борис, работа', { phone: '+79000000041' }),
    chat('5', 'Короткий номер', { phone: '112' }),
    chat('6', 'Другой короткий', { phone: '112' }),
    chat('7', 'Группа', { kind: 'group' }),
    createPeerPlaceholder('9', { name: 'Ещё не писали' }),
  ]);
  expect(names(contacts)).toEqual(['Борис', 'Другой короткий', 'Короткий номер', 'Яна']);
});

test('the address book adds only numbers that no contact has', () => {
  const contacts = [chat('1', 'Борис', { phone: '+7 900 000-00-41', login: 'boris' })];
  const phoneBook = [
    { id: '1', name: 'Боря', phones: ['112', '+7 (900) 000 00 41'] },
    { id: '2', name: 'Боря, старый', phones: ['8 900 000-00-41'] },
  ];
  expect(names(listContactRows(contacts, phoneBook, ''))).toEqual(['Борис', 'Боря, старый']);
  expect(names(listContactRows(contacts, phoneBook, ' СТАР '))).toEqual(['Боря, старый']);
  expect(names(listContactRows(contacts, phoneBook, 'боря'))).toEqual(['Боря', 'Боря, старый']);
});

// "12" is found in the digits although the text has "1-2". A single digit is compared as text
// only. "()" has no digits, and an empty digit string would match every row if the length were not
// checked.
test.each([
  ['12', '+7 (900) 1-2', true],
  ['1', '+7 (900) 1-2', true],
  ['7 9', '+7 (900) 1-2', true],
  ['3', '+7 (900) 1-2', false],
  ['()', '+7 (900) 1-2', false],
])('"%s" in "%s": %s', (query, subtitle, isFound) => {
  expect(contactMatchesQuery({ name: 'Имя', subtitle }, query)).toBe(isFound);
});

test('rows are grouped by letter, and all others under "#"', () => {
  // The first half of an emoji and the digit 7 are no letters, so both go under "#", in the order
  // given. Ё lies outside the range А-Я and forms its own group.
  const groups = groupByLetter(['🙂 Смайл', 'alice', 'ёж', 'Егор', 'Елена', '7 чудес'].map((name) => ({ name })));
  expect(groups.map(({ letter, rows }) => `${letter}: ${names(rows).join(', ')}`)).toEqual([
    '#: 🙂 Смайл, 7 чудес',
    'Е: Егор, Елена',
    'Ё: ёж',
    'A: alice',
  ]);
});

test('the search adds people who are not listed yet, and open chats', () => {
  const chats = [chat('1', 'Анна', { peerId: '5' }), chat('20', 'Канал', { kind: 'channel' }), chat('21', 'Свои')];
  // The bot stays because only a user is compared by person id. The open channel stays although
  // its chat is known, while the private group is dropped for that reason.
  const entries = [
    found('5', {}),
    found('5', { kind: 'bot', name: 'бот с тем же номером' }),
    found('20', { kind: 'channel', name: 'открытый канал', chatId: '20', privateAccess: false }),
    found('21', { kind: 'group', chatId: '21', privateAccess: true }),
  ];
  // Chains the functions in the same order as the contacts panel does.
  const search = (query: string) =>
    names(listFoundRows(entries, listContactRows(contactsFromChats(chats), [], query), chats));
  expect(search('анна')).toEqual(['бот с тем же номером', 'открытый канал']);
  // The service knows the number of Анна. Her row does not show it.
  expect(search('+79000000001')).toEqual(['5', 'бот с тем же номером', 'открытый канал']);
});
