import { expect, test, vi } from 'vitest';
import { useAuthStore } from '../core/stores/auth-store';
import { closeCallNotification, closeWorkerNotifications } from './worker-notifications';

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
