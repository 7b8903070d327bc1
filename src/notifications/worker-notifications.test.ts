/*
 * Runs the closing and correcting functions against a stubbed service worker registration. Each
 * test lists fake notifications that differ in chat, message, recipient or call, then checks which
 * were closed or shown again. The position in an expected array is the position in that list.
 */
import { expect, test, vi } from 'vitest';
import { useAuthStore } from '../core/stores/auth-store';
import {
  closeCallNotification,
  closeNotificationsOf,
  closeWorkerNotifications,
  correctWorkerNotification,
} from './worker-notifications';

test('notifications of read messages and ended calls are closed, and no others', async () => {
  // Only the first entry meets all conditions: the second has a later message, the third another
  // recipient, the fourth another chat, and the last is a call.
  const shown = [
    { chatId: '5', messageId: '120', recipientUserId: '1' },
    { chatId: '5', messageId: '121' },
    { chatId: '5', messageId: '119', recipientUserId: '2' },
    { chatId: '7', messageId: '3' },
    { chatId: '7', callId: 'c-1' },
  ].map((data) => ({ data, close: vi.fn() }));
  vi.stubGlobal('navigator', {
    serviceWorker: { getRegistration: async () => ({ getNotifications: async () => shown }) },
  });
  useAuthStore.setState({ user: { id: '1', name: 'Анна' } as never });
  await closeWorkerNotifications('5', (id) => id <= 120);
  expect(shown.map(({ close }) => close.mock.calls.length)).toEqual([1, 0, 0, 0, 0]);
  await closeCallNotification('c-1');
  // The counts add up over both calls, so the first 1 is still from closing the messages.
  expect(shown.map(({ close }) => close.mock.calls.length)).toEqual([1, 0, 0, 0, 1]);
});

test('an edited message changes its notification without a sound, but shows no secrets', async () => {
  // The first entry is the one to correct. The third has the same message id but belongs to
  // another account, and the last shows only a general text.
  const shown = [
    { chatId: '5', messageId: '120' },
    { chatId: '5', messageId: '121' },
    { chatId: '5', messageId: '120', recipientUserId: '2' },
    { chatId: '5', messageId: '122', chatKind: 'secret' },
  ].map((data) => ({ title: 'Лев', body: data.chatKind ? 'Новое сообщение' : 'В пять', data, tag: 'chat-5' }));
  const showNotification = vi.fn();
  const registration = { getNotifications: async () => shown, showNotification };
  vi.stubGlobal('navigator', { serviceWorker: { getRegistration: async () => registration } });
  useAuthStore.setState({ user: { id: '1', name: 'Анна' } as never });
  // The new words of a secret chat must not appear, so its notification is left alone.
  await correctWorkerNotification('5', 122, 'Тайна');
  // The text equals what is shown already, so nothing is drawn again.
  await correctWorkerNotification('5', 120, 'В пять');
  expect(showNotification).not.toHaveBeenCalled();
  await correctWorkerNotification('5', 120, 'В шесть');
  // Exactly one call is expected, with the old tag and data kept; `toMatchObject` ignores further
  // options such as the icon.
  const corrected = { body: 'В шесть', tag: 'chat-5', silent: true, data: { messageId: '120' } };
  expect(showNotification.mock.calls).toMatchObject([['Лев', corrected]]);
});

test.each([
  ['nobody has come yet', null, [1, 0, 1]],
  ['the next user is there already', '2', [1, 0, 0]],
])('when somebody has left and %s, only their notifications are closed', async (_when, nextId, closed) => {
  // The third entry names no recipient and counts as the present user's. With nobody remembered
  // that falls back to '1', so it closes; with '2' remembered it stays.
  const shown = [{ recipientUserId: '1' }, { recipientUserId: '2' }, {}].map((data) => ({ data, close: vi.fn() }));
  vi.stubGlobal('navigator', {
    serviceWorker: { getRegistration: async () => ({ getNotifications: async () => shown }) },
  });
  // Answers every key alike: null when nobody is remembered, else a stored user with that id.
  vi.stubGlobal('localStorage', { getItem: () => nextId && JSON.stringify({ id: nextId }) });
  await closeNotificationsOf('1');
  expect(shown.map(({ close }) => close.mock.calls.length)).toEqual(closed);
});
