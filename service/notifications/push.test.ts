/*
 * Tests pushes from the registration of a browser to what arrives at a local push vendor. The
 * service, the vendor, both users and their chat are shared, and so are the registered devices:
 * Igor's laptop from the first test receives the pushes of the later ones. The tests therefore
 * depend on their order.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { PushVendor } from '../testing/push-vendor.ts';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';
import { notifyUser } from './inbox.ts';

let service: TestService;
let vendor: PushVendor;
let anna: TestClient;
let igor: TestClient;
let chatId: number;

beforeAll(async () => {
  [service, vendor] = await Promise.all([startTestService(), PushVendor.start()]);
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
  chatId = (await anna.call('POST /chats/private', { userId: igor.userId })).chat.id;
});
afterAll(() => {
  vendor.close();
  return service.close();
});

/**
 * Registers a new browser subscription for the client and returns its endpoint, by which a test
 * can later declare it gone.
 */
async function register(client: TestClient, deviceId: string) {
  const subscription = vendor.subscribe();
  const token = JSON.stringify(subscription);
  await client.call('POST /push/token', { token, provider: 'webpush', deviceId, preferred: true });
  return subscription.endpoint;
}

const send = async (text: string) =>
  (await anna.call(`POST /chats/${chatId}/messages`, { clientId: `pending-${text}`, body: text })).message.id;

it("sends a message to the browsers of the other user, signed with the service's key", async () => {
  const endpoint = await register(igor, 'laptop');
  const messageId = await send('Обедаем?');
  const push = await vendor.next();
  // The key that browsers get from the config route must be the one that signed the push, or a
  // vendor would refuse it.
  const { webpush } = (await igor.fetch('GET /push/config')).data;
  expect(push).toMatchObject({
    endpoint,
    signer: (webpush as { publicKey: string }).publicKey,
    content: {
      talchatWebPush: '1',
      data: {
        chatId: String(chatId),
        messageId: String(messageId),
        senderId: String(anna.userId),
        recipientUserId: String(igor.userId),
      },
      notification: { title: 'Anna', body: 'Обедаем?' },
    },
  });
});

it('gives a notice of the service an id that no message has, or browsers would take it for a repetition', async () => {
  const user = service.service.users.get(igor.userId);
  if (!user) throw new Error('nobody');
  notifyUser(service.service, user, { title: 'Новости', body: '' });
  // Ids of messages consist of digits only, so the prefix of a notice keeps the two apart.
  expect((await vendor.next()).content.data.notificationId).not.toMatch(/^\d+$/);
});

it('rings the reminder of a note once', async () => {
  const ask = (path: string, body: object) => igor.fetch(`POST /../notes${path}`, body) as Promise<{ data: any }>; // oxlint-disable-line typescript/no-explicit-any
  const { note } = (await ask('', { clientId: 'cake', title: 'Пирог' })).data;
  await ask(`/${note.id}/reminder`, { label: 'Вынуть пирог', at: new Date(Date.now() + 500).toISOString() });
  const { content } = await vendor.next();
  expect(content).toMatchObject({
    data: { type: 'reminder', noteId: String(note.id) },
    notification: { body: 'Вынуть пирог' },
  });
  // Leaves time for a wrong second ring. Its push would arrive before the message below, and the
  // check of the body would fail.
  await new Promise((resolve) => setTimeout(resolve, 1500));
  await send('Готово?');
  expect((await vendor.next()).content.notification?.body).toBe('Готово?');
});

it('follows changed settings at once, and never sends the text of a secret chat', async () => {
  const wish = (extendedSettings: object) => igor.call('PUT /settings', { extendedSettings });
  // Each of these settings alone must stop the push: the first for the user, the other two through
  // the check of each device.
  const quiet = [
    { doNotDisturbUntil: new Date(Date.now() + 60_000).toISOString() },
    { browserNotifications: false },
    { desktopNotifications: false },
  ];
  for (const setting of quiet) {
    await wish(setting);
    await send('Не слышно');
    // Null ends the quiet time, because it does not parse to a date.
    await wish({ doNotDisturbUntil: null, browserNotifications: true, desktopNotifications: true });
  }
  await wish({ notificationPreview: false, notificationSound: false });
  await send('Слышно');
  // If one of the quiet messages had got through, it would come out here first, with its own text
  // and with sound.
  const { content } = await vendor.next();
  expect(content).toMatchObject({ data: { silent: true }, notification: { body: 'Новое сообщение' } });

  // Previews are on again, so the hidden text below is due to the type of the chat alone.
  await wish({ notificationPreview: true });
  const secret = await anna.call('POST /secret-chats', { userId: igor.userId });
  await anna.call(`POST /chats/${secret.chat.id}/messages`, { clientId: 'pending-s', body: 'E2EE:шифр' });
  const secretPush = await vendor.next();
  expect(secretPush.content.data.chatKind).toBe('secret');
  expect(JSON.stringify(secretPush)).not.toContain('E2EE');
});

it('forgets browsers that no longer exist, that have another user, or where the user has signed out', async () => {
  // Counts the devices that accepted a test push. That route passes no device filter, so the
  // settings play no part in the result.
  const count = async (client: TestClient) =>
    ((await client.call('POST /push/test')).results as { ok: boolean }[]).filter(({ ok }) => ok).length;
  const old = await register(igor, 'phone');
  expect(await count(igor)).toBe(2);
  // Laptop and phone make 2; once the vendor no longer knows the phone, 1 is left.
  vendor.gone.add(old);
  expect(await count(igor)).toBe(1);

  const shared = vendor.subscribe();
  const registration = { token: JSON.stringify(shared), provider: 'webpush', deviceId: 'shared', preferred: true };
  await igor.call('POST /push/token', registration);
  // The same subscription moves from Igor to Anna. Igor keeps the laptop, and Anna has just this
  // browser.
  await anna.call('POST /push/token', registration);
  expect([await count(igor), await count(anna)]).toEqual([1, 1]);

  const other = await service.connect(igor.userId);
  await register(other, 'library');
  expect(await count(igor)).toBe(2);
  // Ends the other session, and the browser registered by it drops out: 2 becomes 1.
  await igor.call('DELETE /sessions');
  expect(await count(igor)).toBe(1);
});

it('rings where the app is closed until the call ends, and reports a missed call', async () => {
  await register(igor, 'tablet');
  const { callId } = await anna.socket.timeout(5000).emitWithAck('call:initiate', { chatId, kind: 'video' });
  const isRing = ({ content }: { content: { data: Record<string, string> } }) => content.data.type === 'incoming_call';
  // Igor has two devices by now, and earlier pushes may still be waiting, so the test picks the
  // ring by its type.
  const { content, lifetimeS } = await vendor.next(isRing);
  expect(content).toMatchObject({
    data: { callId, chatId: String(chatId) },
    notification: { title: 'Anna', body: 'Входящий видеозвонок' },
  });
  // The lifetime is what remains until the call expires, rounded up to seconds.
  expect(lifetimeS).toBeLessThanOrEqual(45);
  anna.socket.emit('call:cancel', { callId, reason: 'cancelled' });
  await vendor.next((push) => push.content.notification?.body === 'Пропущенный звонок');
});
