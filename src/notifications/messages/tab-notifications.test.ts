import { expect, test, vi } from 'vitest';
import { correctNotification, notifyUnlessPushed } from './tab-notifications';

vi.mock('../../auth/auth-api', () => ({ getMe: async () => ({ settings: null }) }));
vi.mock('./notice-claim', () => ({ claimNotice: async () => true }));
vi.mock('../notifications-api', () => ({ recordNotificationAudit: vi.fn() }));

test('a message without sound stays so when it is edited before its notification', async () => {
  vi.useFakeTimers();
  const shown: unknown[] = [];
  class Shown extends EventTarget {
    static readonly permission = 'granted';
    constructor(_title: string, { body, silent }: NotificationOptions) {
      super();
      shown.push({ body, silent });
    }
  }
  vi.stubGlobal('window', { Notification: Shown });
  vi.stubGlobal('Notification', Shown);
  const notice = { chatId: '5', messageId: 120, title: 'Лев', body: 'В пять', isSilent: true };
  notifyUnlessPushed(notice);
  correctNotification({ ...notice, body: 'В шесть', isSilent: false });
  await vi.runAllTimersAsync();
  expect(shown).toEqual([{ body: 'В шесть', silent: true }]);
  vi.useRealTimers();
});
