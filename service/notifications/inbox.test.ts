/*
 * Checks the inbox routes and the reply route against one running test service with two users, who
 * are shared by both tests. Notifications are created by calling notifyUser directly, then
 * observed as a device sees them, through events and HTTP answers.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';
import { notifyUser } from './inbox.ts';

let service: TestService;
let anna: TestClient;
let igor: TestClient;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
});
afterAll(() => service.close());

/**
 * Throws when the user is unknown, so the caller gets a plain number without a check of its own.
 */
function notify(client: TestClient, title: string): number {
  const user = service.service.users.get(client.userId);
  if (!user) throw new Error('nobody');
  return notifyUser(service.service, user, { title, body: '' }).id;
}

it('has notifications that the user can read, hide and delete on all devices', async () => {
  // The calls run one after another, so the ids rise in the order of the titles.
  const [first, second, third] = ['Первое', 'Второе', 'Третье'].map((title) => notify(anna, title));
  expect(await anna.event('system-notification:new')).toMatchObject({ notificationId: String(first), title: 'Первое' });

  // Three entries with a limit of 2 give the two newest and a cursor; only the first is left below
  // that cursor, so the second page has none.
  const page = await anna.call('GET /system-notifications?limit=2');
  expect(page).toMatchObject({ notifications: [{ id: third }, { id: second }], unreadCount: 3, totalCount: 3 });
  const rest = await anna.call(`GET /system-notifications?limit=2&cursor=${String(page.nextCursor)}`);
  expect(rest).toMatchObject({ notifications: [{ id: first }] });
  expect(rest.nextCursor).toBeUndefined();

  expect(await anna.call(`POST /system-notifications/${first}/read`)).toEqual({ unreadCount: 2 });
  // Another user's entry answers like a missing one. The next count also shows that Igor's attempt
  // changed nothing.
  await expect(igor.call(`POST /system-notifications/${first}/hide`)).rejects.toMatchObject({ status: 404 });
  expect(await anna.call(`POST /system-notifications/${second}/hide`)).toEqual({ unreadCount: 1 });
  await anna.event('system-notification:delete');
  expect(await anna.call('GET /system-notifications?unreadOnly=1')).toMatchObject({ notifications: [{ id: third }] });

  // Hiding has already deleted the second entry, so the read first one and the unread third one
  // remain.
  expect(await anna.call('DELETE /system-notifications')).toEqual({ deleted: 2 });
  expect(await anna.call('GET /system-notifications/unread-count')).toEqual({ unreadCount: 0, totalCount: 0 });
});

it('turns the answer to a notification into a message, if the user may write in the chat', async () => {
  const { chat } = await anna.call('POST /chats/private', { userId: igor.userId });
  await igor.call('POST /notifications/reply', { chat_id: String(chat.id), text: 'Уже еду' });
  expect(await anna.event('message:new')).toMatchObject({ message: { body: 'Уже еду', senderId: igor.userId } });
  const stranger = await service.join('lena');
  await expect(stranger.call('POST /notifications/reply', { chat_id: chat.id, text: 'Привет' })).rejects.toThrow();
});
