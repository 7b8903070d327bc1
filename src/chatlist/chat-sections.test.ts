/*
 * Pins down the rules for sorting chats into sections, tabs, folders and search results, and for
 * merging official accounts into the list. Most tests share one small set of chats and compare the
 * ids joined into a string, so the order is checked along with the content.
 */
import { expect, test } from 'vitest';
import type { Chat, ChatFolder } from '../core/records/chat';
import {
  buildChatListTabs,
  chatsOfTab,
  countUnreadChats,
  filterChatsBySection,
  listRows,
  neighbourTab,
  withoutVisits,
} from './chat-sections';
import { createSystemChat, mergeOfficialChats } from '../chats/official-chats';

/**
 * The cast lets a test name only the fields that matter to it. The rest of a chat's fields are
 * simply absent.
 */
const chat = (id: string, fields: Partial<Chat> = {}) =>
  ({ id, kind: 'dm', name: id, unread: 0, pinned: false, ...fields }) as Chat;
const folder = (id: string, ...chatIds: string[]): ChatFolder => ({ id, name: `Папка ${id}`, chatIds });
const ids = (chats: readonly Chat[]) => chats.map(({ id }) => id).join(' ');

/**
 * The entries differ in the fields that the rules look at. For example, "key" is unread only by a
 * manual mark and does not appear in the unread section, while the archived "old" appears only in
 * the archive.
 */
const CHATS = [
  chat('anna', { unread: 2 }),
  chat('key', { kind: 'secret', manualUnread: true }),
  chat('team', { kind: 'group', pinned: true, unread: 1, muted: true }),
  chat('news', { kind: 'channel' }),
  chat('bot', { kind: 'bot', botEnabled: false }),
  chat('notes', { saved: true }),
  chat('old', { archived: true, unread: 5 }),
  chat('peer:5', { archived: true }),
];

test.each([
  ['all', 'anna key team news bot notes'],
  ['personal', 'anna key notes'],
  ['groups', 'team'],
  ['channels', 'news'],
  ['bots', 'bot'],
  ['unread', 'anna team'],
  ['pinned', 'team'],
  ['saved', 'notes'],
  ['archive', 'old peer:5'],
  ['unheard of', 'anna key team news bot notes'],
])('the section %s', (section, expected) => {
  expect(ids(filterChatsBySection(CHATS, section))).toBe(expected);
});

test('tabs that the user has hidden are missing', () => {
  const keys = (...hidden: string[]) => buildChatListTabs([folder('a'), folder('b')], hidden).map(({ key }) => key);
  expect(keys()).toEqual(['all', 'system', 'direct', 'channels', 'groups', 'bots', 'folder:a', 'folder:b']);
  // The hidden names are not the tab keys: "personal" removes the tab "direct", and the bare
  // folder id "a" removes "folder:a".
  expect(keys('personal', 'bots', 'a')).toEqual(['all', 'system', 'channels', 'groups', 'folder:b']);
});

test('a folder shows archived chats, but does not count them', () => {
  // Folders come after the built-in tabs, so the last tab is the folder. The id "gone" belongs to
  // no chat and drops out.
  const [tab] = buildChatListTabs([folder('a', 'anna', 'team', 'old', 'peer:5', 'gone')], []).slice(-1);
  const chats = tab ? chatsOfTab(tab, CHATS, []) : [];
  expect(ids(chats)).toBe('anna team old peer:5');
  // Counts chats, not messages: "anna" has 2 unread messages and adds 1. The muted "team" and the
  // archived "old" add nothing.
  expect(countUnreadChats(chats)).toBe(1);
});

test('turning the tabs stops at the first and the last tab', () => {
  const tabs = buildChatListTabs([], ['system', 'personal', 'bots']);
  const turn = (key: string, steps: number) => neighbourTab(tabs, key, steps)?.key;
  // Three tabs are left: all, channels, groups. A step past either end stays put, and an unknown
  // key counts as the first tab, so one step from it lands on "channels".
  expect([turn('all', -1), turn('all', 1), turn('groups', 1), turn('hidden', 1)]).toEqual([
    'all',
    'channels',
    'groups',
    'channels',
  ]);
});

test('a search compares names, and leaves out secret chats and disabled bots', () => {
  // The chats are passed in twice to show that a repeated chat is listed once.
  const find = (query: string) => ids(listRows([...CHATS, ...CHATS], query));
  // The space and the case of " N" are ignored. Names that begin with the query come before
  // "anna", which only contains it.
  expect(find(' N')).toBe('notes news anna');
  expect([find('key'), find('bot'), find('пусто')]).toEqual(['', '', '']);
  expect(ids(listRows([chat('Семён')], 'семен'))).toBe('Семён');
  expect(ids(withoutVisits([chat('1', { publicPreview: true, isMember: false }), chat('2')]))).toBe('2');
});

test('an official account is listed once, even if the user has a chat with it and the service lists it too', () => {
  // The login matches despite the doubled @, the capitals and the trailing space.
  const own = chat('3', { login: '@@TavoChat ', visibility: 'public' });
  const listed = createSystemChat('tavochat', { name: 'Таво.Чат' });
  const news = createSystemChat('tavolen_news', { id: '9', kind: 'channel' });
  // The user's own chat 3 wins over the listed account, the repeated news channel appears once,
  // and the ordinary chat 4 is left out.
  expect(ids(mergeOfficialChats([own, chat('4', { login: 'anna' })], [listed, news, news]))).toBe('3 9');
  expect(mergeOfficialChats([{ ...own, archived: true }], [listed])).toEqual([listed]);
  // A private chat does not pass for the official account even with the right login, so a virtual
  // entry is made up from the login.
  expect(mergeOfficialChats([{ ...own, visibility: 'private' }])).toMatchObject([
    { id: 'system:tavochat', name: '@tavochat', initials: 'T', preview: 'Системный чат', systemVirtual: true },
  ]);
});
