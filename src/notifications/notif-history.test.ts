/*
 * Checks the notification history through its real store, which is shared by the tests and
 * therefore emptied before each one. Entries are compared as "chat:message", newest first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { useNotifHistory } from './notif-history';

const history = () => useNotifHistory.getState();
const add = (chatId: string, messageId?: number) =>
  history().push({ chatName: 'Чат', body: 'Текст', chatId, messageId });
const inHistory = () => history().entries.map(({ chatId, messageId }) => `${chatId}:${messageId ?? ''}`);

beforeEach(() => history().clear());

test('reading a chat up to a message keeps the later entries', () => {
  add('5', 121);
  add('5', 120);
  add('5');
  add('7', 3);
  history().correct(3, 'Иначе');
  expect(history().entries.map(({ body }) => body)).toEqual(['Иначе', 'Текст', 'Текст', 'Текст']);
  // The entry without a message id goes too, because only a message id above 120 counts as later.
  history().clearChat('5', 120);
  expect(inHistory()).toEqual(['7:3', '5:121']);
  history().clearChat('5');
  history().removeByMessageId('3');
  expect(inHistory()).toEqual([]);
});

test('the history keeps a hundred entries, each with its own id', () => {
  // With the clock standing still, ids stay distinct only because each entry's time is at least
  // one millisecond after the previous one.
  vi.useFakeTimers();
  for (let id = 0; id <= 100; id += 1) add('5', id);
  expect(inHistory()).toHaveLength(100);
  expect(inHistory()[0]).toBe('5:100');
  expect(new Set(history().entries.map(({ id }) => id)).size).toBe(100);
  vi.useRealTimers();
});
