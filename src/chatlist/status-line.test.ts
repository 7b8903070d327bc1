/*
 * Checks the text that chatListStatusLine builds from a connection and a list, and what
 * visibleStatus leaves of it for the header. The table holds lines that the header shows whole,
 * and the last test has one that is cut. The cases start from the same connected, loaded state and
 * change only what they are about.
 */
import { expect, test } from 'vitest';
import { chatListStatusLine, visibleStatus } from './status-line';

const ONLINE = { isOnline: true, isConnecting: false };
const LIST = { isLoading: false, chatCount: 12, unreadCount: 5, showsCounts: false };

test.each([
  ['without a network', { isOnline: false, isConnecting: true }, LIST, 'Нет сети'],
  ['without the service', { isOnline: true, isConnecting: true }, LIST, 'Подключаемся…'],
  ['at the first load', ONLINE, { ...LIST, isLoading: true, chatCount: 0 }, 'Загружаем список чатов…'],
  ['at a new load', ONLINE, { ...LIST, isLoading: true }, 'Обновляем чаты…'],
  ['at a new load, counted', ONLINE, { ...LIST, isLoading: true, showsCounts: true }, 'Обновляем чаты · 12 чатов'],
  ['in touch', ONLINE, LIST, 'В сети'],
  ['with several accounts', ONLINE, { ...LIST, owner: 'Анна' }, 'В сети (Анна)'],
  ['with several accounts, offline', { ...ONLINE, isOnline: false }, { ...LIST, owner: 'Анна' }, 'Нет сети (Анна)'],
  ['behind a proxy', { ...ONLINE, proxyHost: 'proxy.test' }, LIST, 'В сети · прокси proxy.test'],
])('the status line %s', (_case, connection, list, line) => {
  expect(chatListStatusLine(connection, list)).toBe(line);
  // Cutting changes none of these lines: they either do not begin with "В сети" or have two parts
  // at most.
  expect(visibleStatus(line)).toBe(line);
});

test('only the tooltip shows the number of unread messages', () => {
  // The owner is joined without a separator, so the line has three parts, and the header drops
  // only the third, "5 новых".
  const line = chatListStatusLine(ONLINE, { ...LIST, showsCounts: true, owner: 'Анна' });
  expect(line).toBe('В сети (Анна) · 12 чатов · 5 новых');
  expect(visibleStatus(line)).toBe('В сети (Анна) · 12 чатов');
});
