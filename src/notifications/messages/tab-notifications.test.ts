/*
 * Runs the tab's own notifications on fake timers: each test queues messages, lets the waiting
 * time pass and compares what was shown. A fake Notification class collects the body and silence
 * of each notification in `shown`, while the claim between tabs is granted at once and the
 * settings come from a mocked `getMe`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getMe } from '../../auth/auth-api';
import { pause } from '../../platform/browser/pause';
import { correctNotification, notifyUnlessPushed } from './tab-notifications';

vi.mock('../../auth/auth-api', () => ({ getMe: vi.fn(async () => ({ settings: null })) }));
vi.mock('./notice-claim', () => ({ claimNotice: async () => true }));
vi.mock('../notifications-api', () => ({ recordNotificationAudit: vi.fn() }));

const shown: unknown[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  shown.length = 0;
  class Shown extends EventTarget {
    static readonly permission = 'granted';
    constructor(_title: string, { body, silent }: NotificationOptions) {
      super();
      shown.push({ body, silent });
    }
    close() {}
  }
  // The code looks for the class in `window` but constructs it by its bare global name, so both
  // have to be stubbed.
  vi.stubGlobal('window', { Notification: Shown });
  vi.stubGlobal('Notification', Shown);
});

afterEach(() => vi.useRealTimers());

const notice = { chatId: '5', messageId: 120, title: 'Лев', body: 'В пять', isSilent: true };

test('a message without sound stays so when it is edited before its notification', async () => {
  notifyUnlessPushed(notice);
  // The edit arrives while the message still waits, so only its words are taken over. Its
  // `isSilent: false` must not turn the sound back on.
  correctNotification({ ...notice, body: 'В шесть', isSilent: false });
  await vi.runAllTimersAsync();
  expect(shown).toEqual([{ body: 'В шесть', silent: true }]);
});

test('the last message of a chat is shown last, also when the settings come late', async () => {
  // Only the first read is slow. If the second message read the settings by itself, it would get
  // them at once and appear before the first; sharing the pending read keeps the order.
  vi.mocked(getMe).mockImplementationOnce(async () => {
    await pause(2000);
    return { settings: null } as never;
  });
  notifyUnlessPushed(notice);
  notifyUnlessPushed({ ...notice, messageId: 121, body: 'Нет, в семь' });
  await vi.runAllTimersAsync();
  expect(shown).toMatchObject([{ body: 'В пять' }, { body: 'Нет, в семь' }]);
});
