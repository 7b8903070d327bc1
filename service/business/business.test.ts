/*
 * Checks automatic answers through the routes of a running test service, and `closedSince` by
 * direct calls. The service, the shop and Anna are created once and shared, so settings saved by
 * one test stay until the next PUT. Customers who must not have been answered before join under a
 * new login.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { isContact } from '../people/contacts.ts';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';
import { businesses } from './business-rows.ts';
import { closedSince, type WorkHours } from './work-hours.ts';

let service: TestService;
let shop: TestClient;
let anna: TestClient;

beforeAll(async () => {
  service = await startTestService();
  [shop, anna] = await Promise.all([service.join('shop'), service.join('anna')]);
});
afterAll(() => service.close());

const DAYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'];
/**
 * Each day is listed but not open. `closedSince` skips them all and returns its starting value,
 * `new Date(0)`, so the closing time never moves.
 */
const closed = Object.fromEntries(DAYS.map((day) => [day, { open: false, start: '09:00', end: '18:00' }]));

it('greets new customers and reports once that it is closed; two businesses do not answer each other', async () => {
  const settings = {
    profile: { workHours: closed },
    greeting: { enabled: true, text: 'Здравствуйте!' },
    away: { enabled: true, text: 'Сейчас закрыто' },
  };
  await shop.call('PUT /business/settings', settings);
  // Anna has the same answers switched on, so a reply to the shop's automatic messages would show
  // up in the list below.
  await anna.call('PUT /business/settings', settings);
  const { chat } = await anna.call('POST /chats/private', { userId: shop.userId });
  const bodies = async () => {
    const { messages } = await anna.call(`GET /chats/${chat.id}/messages`);
    return messages.map(({ body }) => body);
  };
  await anna.call(`POST /chats/${chat.id}/messages`, { body: 'Есть столы?' });
  await anna.call(`POST /chats/${chat.id}/messages`, { body: 'Из дуба' });
  expect(isContact(service.service, shop.userId, anna.userId)).toBe(false);
  expect(await bodies()).toEqual(['Есть столы?', 'Здравствуйте!', 'Сейчас закрыто', 'Из дуба']);

  // An empty object must survive saving, because it means closed anew each day.
  await shop.call('PUT /business/settings', { ...settings, profile: { workHours: {} } });
  expect(businesses(service.service).get(shop.userId)?.profile?.workHours).toEqual({});
});

it('answers without working hours, too, but not if the owner writes', async () => {
  // The PUT replaces the whole row, so the greeting from the first test is off again and the
  // working hours are empty.
  await shop.call('PUT /business/settings', { away: { enabled: true, text: 'Отвечу вечером' } });
  const talk = async (login: string, ...lines: [writer: 'shop' | 'customer', body: string][]) => {
    const customer = await service.join(login);
    const { chat } = await customer.call('POST /chats/private', { userId: shop.userId });
    for (const [writer, body] of lines) {
      await (writer === 'shop' ? shop : customer).call(`POST /chats/${chat.id}/messages`, { body });
    }
    const { messages } = await customer.call(`GET /chats/${chat.id}/messages`);
    return messages.map(({ body }) => body);
  };
  const answered = await talk('vera', ['customer', 'Есть полки?'], ['customer', 'Алло!']);
  expect(answered).toEqual(['Есть полки?', 'Отвечу вечером', 'Алло!']);
  expect(await talk('gleb', ['shop', 'Ваш стол готов'], ['customer', 'Еду!'])).toEqual(['Ваш стол готов', 'Еду!']);
});

it('knows since when a business is closed', () => {
  const hours = (start: string, end: string): WorkHours => ({ mon: { open: true, start, end } });
  // 2026-01-12 is a Monday.
  const at = (time: string) => new Date(`2026-01-${time}:00`);
  // Hours, present time and expected closing time, null meaning open. With 20:00 to 02:00,
  // Monday's end moves to the 13th at 02:00, so 01:59 is still open. At 08:59 on the 12th, the
  // answer comes from a week earlier, the 5th.
  const cases: [WorkHours, string, string | null][] = [
    [{}, '12T03:00', '11T03:00'],
    [hours('09:00', '18:00'), '12T09:00', null],
    [hours('09:00', '18:00'), '12T18:00', '12T18:00'],
    [hours('09:00', '18:00'), '12T08:59', '05T18:00'],
    [hours('20:00', '02:00'), '13T01:59', null],
    [hours('20:00', '02:00'), '14T12:00', '13T02:00'],
  ];
  for (const [given, now, since] of cases) expect(closedSince(given, at(now))).toEqual(since && at(since));
});
