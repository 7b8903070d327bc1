import { expect, test, vi } from 'vitest';
import { useAuthStore } from '../core/stores/auth-store';
import { closeCallNotification, closeNotificationsOf, closeWorkerNotifications } from './worker-notifications';

test('notifications of read messages and ended calls are closed, and no others', async () => {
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
  expect(shown.map(({ close }) => close.mock.calls.length)).toEqual([1, 0, 0, 0, 1]);
});

test.each([
  ['nobody has come yet', null, [1, 0, 1]],
  ['the next user is there already', '2', [1, 0, 0]],
])('when somebody has left and %s, only their notifications are closed', async (_when, nextId, closed) => {
  const shown = [{ recipientUserId: '1' }, { recipientUserId: '2' }, {}].map((data) => ({ data, close: vi.fn() }));
  vi.stubGlobal('navigator', {
    serviceWorker: { getRegistration: async () => ({ getNotifications: async () => shown }) },
  });
  vi.stubGlobal('localStorage', { getItem: () => nextId && JSON.stringify({ id: nextId }) });
  await closeNotificationsOf('1');
  expect(shown.map(({ close }) => close.mock.calls.length)).toEqual(closed);
});
