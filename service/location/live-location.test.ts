/*
 * Plays through live positions between two users of a test service: starting, moving, asking for a
 * new point and the ways a share ends. Anna sends and Igor watches. The tests use the same service
 * and clients, so events and blocks from one test can reach the next.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

const SECRET = 'k'.repeat(43);

let service: TestService;
let anna: TestClient;
let igor: TestClient;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
});
afterAll(() => service.close());

it('sends a shared position until it ends, and reveals its key only to the sender', async () => {
  const chatId = (await anna.call('POST /chats/private', { userId: igor.userId })).chat.id;
  const share = { chatId, shareId: 'share-1' };
  // Reports a point as the device does, with plain `fetch` and no session. The share's key is the
  // only proof it carries.
  const post = async (more: object) => {
    const body = JSON.stringify({ ...share, lat: 60, lng: 30, ...more });
    const headers = { 'content-type': 'application/json' };
    return (await fetch(`${service.url}/v2/chat/live-location/device`, { method: 'POST', headers, body })).status;
  };
  // No message has started the share yet. Its first point gets 503, not 404, because the message
  // may still follow.
  expect(await post({ refreshToken: SECRET })).toBe(503);

  const expiresAt = new Date(Date.now() + 900_000).toISOString();
  const meta = { lat: 59.9, lng: 30.3, live: true, shareId: 'share-1', expiresAt, refreshToken: SECRET };
  const attachments = [{ kind: 'location', url: 'https://maps.example/', meta }];
  // This message starts the share, with the key that the device must then show.
  const { message } = await anna.call(`POST /chats/${chatId}/messages`, { clientId: 'pending-1', attachments });

  expect(await post({ refreshToken: 'x'.repeat(43) })).toBe(403);
  expect(await post({ refreshToken: SECRET })).toBe(200);
  const live = await igor.event('location:live');
  expect(live).toMatchObject({ messageId: message.id, location: { lat: 60, lng: 30, live: true, shareId: 'share-1' } });
  // Igor asks, but the request goes to Anna, and her event carries the key. The check below covers
  // all events Igor has received so far.
  await igor.fetch('POST /live-location/request', share);
  expect(await anna.event('location:refresh-request')).toMatchObject({ ...share, refreshToken: SECRET });
  expect(JSON.stringify(igor.events)).not.toContain(SECRET);

  // A member who can see the position still cannot stop it.
  expect((await igor.fetch('POST /live-location', { ...share, stop: true })).status).toBe(403);
  await anna.fetch('POST /live-location', { ...share, stop: true });
  expect((await igor.event('location:live')).location).toMatchObject({ live: false, stoppedAt: expect.any(String) });
  // The key is right, but an ended share answers 410 before the key is compared.
  expect(await post({ refreshToken: SECRET })).toBe(410);
});

it('ends what is shared in a chat when one of the two blocks the other', async () => {
  const chatId = (await anna.call('POST /chats/private', { userId: igor.userId })).chat.id;
  // The far end date rules out that the share simply ran out, so the block must have ended it.
  const meta = { lat: 1, lng: 2, live: true, shareId: 'share-3', expiresAt: '9999-12-31T23:59:59.999Z' };
  const attachments = [{ kind: 'location', url: 'https://maps.example/', meta }];
  await anna.call(`POST /chats/${chatId}/messages`, { clientId: 'pending-3', attachments });
  const block = (blocked: boolean) => anna.call(`POST /users/${igor.userId}/block`, { blocked });
  await block(true);
  // Igor has also received events of other shares, so the filter waits for this one.
  const { location } = await igor.event('location:live', (event) => JSON.stringify(event).includes('share-3'));
  expect(location).toMatchObject({ live: false, stoppedAt: expect.any(String) });
  // The next test posts in the private chat of the same two users.
  await block(false);
});

it('ends the shares of a device when that device is signed out', async () => {
  const chatId = (await anna.call('POST /chats/private', { userId: igor.userId })).chat.id;
  // A second connection of Anna's sends the position, so that she can sign it out from her first
  // one.
  const phone = await service.connect(anna.userId);
  const meta = { lat: 1, lng: 2, live: true, shareId: 'share-2', expiresAt: '9999-12-31T23:59:59.999Z' };
  const attachments = [{ kind: 'location', url: 'https://maps.example/', meta }];
  await phone.call(`POST /chats/${chatId}/messages`, { clientId: 'pending-2', attachments });
  await anna.call('DELETE /sessions');
  const { location } = await igor.event('location:live', (event) => JSON.stringify(event).includes('share-2'));
  expect(location).toMatchObject({ live: false, stoppedAt: expect.any(String) });
});
