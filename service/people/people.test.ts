/*
 * Runs the people, privacy, presence, search and friendship calls against one real test service
 * with two clients, anna and igor. Igor mostly plays the viewer whose answers and socket events
 * show what anna's settings let through. All tests share the same users and stored state and build
 * on each other in order: privacy settings, messages and the group made in one test are still
 * there in the next.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { storeMessage } from '../messages/store-message.ts';
import { openPrivateChat } from '../chats/private-chat.ts';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let anna: TestClient;
let igor: TestClient;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
  // The record is filled directly, which spares the test the confirmation code that a new phone
  // number needs.
  Object.assign(service.service.users.get(anna.userId) ?? {}, { phone: '+79215550101', about: 'Снимаю озёра' });
});
afterAll(() => service.close());

const annaSeenByIgor = async () => (await igor.call(`GET /users/${anna.userId}`)).user;

describe('privacy', () => {
  it('hides the phone number, the description and the last visit from users who may not see them', async () => {
    // `presence: {}` asks only that the field is there, whatever it holds.
    expect(await annaSeenByIgor()).toMatchObject({ phone: '+79215550101', about: 'Снимаю озёра', presence: {} });
    const nobody = { phoneVisibility: 'nobody', aboutVisibility: 'nobody', lastSeenVisibility: 'nobody' };
    await anna.call('PUT /privacy', nobody);
    const seen = await annaSeenByIgor();
    // Igor may still learn that a number exists, but not which one.
    expect(seen).toMatchObject({ login: 'anna', hasPhone: true });
    for (const hidden of ['phone', 'about', 'presence', 'online']) expect(seen).not.toHaveProperty(hidden);
    // The same number in its notation with 8 must not lead to anna either while she hides it.
    expect((await igor.call(`GET /users/search?q=${encodeURIComponent('8 (921) 555-01-01')}`)).users).toEqual([]);
  });

  it('counts only people whom the user has written to as contacts', async () => {
    await anna.call('PUT /privacy', { phoneVisibility: 'contacts' });
    const chatId = openPrivateChat(service.service, igor.userId, anna.userId).id;
    // This message makes anna a contact of igor, not igor a contact of anna, so her number stays
    // hidden until she answers.
    storeMessage(service.service, { chatId, senderId: igor.userId, body: 'Это ваш номер?' });
    expect(await annaSeenByIgor()).not.toHaveProperty('phone');
    storeMessage(service.service, { chatId, senderId: anna.userId, body: 'Да, мой' });
    expect(await annaSeenByIgor()).toHaveProperty('phone');
  });

  it('hides everything that a setting guards from people whom the user has blocked, and from nobody else', async () => {
    await anna.call('PUT /privacy', {
      phoneVisibility: 'everyone',
      aboutVisibility: 'everyone',
      photoVisibility: 'everyone',
    });
    await anna.call('PUT /privacy', { lastSeenVisibility: 'everyone' });
    Object.assign(service.service.users.get(anna.userId) ?? {}, { avatar: '/anna.webp', city: 'Выборг' });
    const guarded = ['phone', 'about', 'avatar', 'city', 'presence'];
    await anna.call(`POST /users/${igor.userId}/block`, { blocked: true });
    const seen = await annaSeenByIgor();
    for (const hidden of guarded) expect(seen).not.toHaveProperty(hidden);
    // The block route announces the avatar and bio to igor, and an avatar that he may no longer
    // see arrives as an empty string.
    expect(
      await igor.event('user:update', ({ userId, avatar }) => userId === anna.userId && avatar === ''),
    ).toBeDefined();
    await anna.call(`POST /users/${igor.userId}/block`, { blocked: false });
    // Now the block goes the other way. Igor's own block must not take anna's details from him,
    // because her settings still admit him.
    await igor.call(`POST /users/${anna.userId}/block`, { blocked: true });
    for (const shown of guarded) expect(await annaSeenByIgor()).toHaveProperty(shown);
    await igor.call(`POST /users/${anna.userId}/block`, { blocked: false });
  });

  it('tells chat partners that a phone number has changed', async () => {
    const { token } = service.service.sessions.start(anna.userId);
    const body = new FormData();
    // An empty value removes the number at once. A new number would only return a request for
    // confirmation and announce nothing yet.
    body.set('phone', '');
    await igor.heard('user:update');
    // Earlier updates are thrown away, so that the event awaited below comes from the phone
    // change.
    igor.events.length = 0;
    await fetch(`${service.url}/v2/profile/edit/phone`, {
      method: 'POST',
      headers: { authorization: `Bearer ${token}` },
      body,
    });
    // toEqual demands an exact match: the event may carry the id but no trace of the number.
    expect(await igor.event('user:update')).toEqual({ userId: anna.userId });
    // The number is put back because the search tests look for it.
    Object.assign(service.service.users.get(anna.userId) ?? {}, { phone: '+79215550101' });
  });

  it('tells only the right users who comes online and goes offline', async () => {
    await anna.call('PUT /privacy', { lastSeenVisibility: 'nobody' });
    anna.socket.emit('presence:active');
    expect(await igor.heard('presence:online')).toEqual([]);
    await anna.call('PUT /privacy', { lastSeenVisibility: 'everyone' });
    // An offline event is sent only if the user counted as online before, so this step relies on
    // the `presence:active` above, which igor was not told about.
    anna.socket.emit('presence:inactive');
    expect(await igor.event('presence:offline')).toMatchObject({ userId: anna.userId });
  });
});

describe('search', () => {
  it('finds only the owner of a phone number', async () => {
    await anna.call('PUT /privacy', { phoneVisibility: 'everyone' });
    // The title holds the digits of anna's number, so a search by number that also looked at
    // titles would find this group too.
    await igor.call('POST /chats/group', { title: 'Дом 79215550101', memberIds: [] });
    const search = (q: string) => igor.call(`GET /users/search?q=${encodeURIComponent(q)}`);
    expect((await search('+7 921 555-01-01')).users).toMatchObject([{ login: 'anna' }]);
    // Part of a number must find nobody, or numbers could be pieced together.
    expect((await search('555-01-01')).users).toEqual([]);
    expect((await search('дом')).users).toMatchObject([{ type: 'group', name: 'Дом 79215550101' }]);
  });

  it('hides private groups from strangers', async () => {
    // The group comes from the previous test, where igor, its creator, finds it with the same
    // word. Anna is not a member.
    const found = await anna.call(`GET /users/search?q=${encodeURIComponent('дом')}`);
    expect(found.users).toEqual([]);
  });
});

it('lets only the asked user accept a friendship', async () => {
  // Returns the HTTP status along with the friendship status, so that a refusal can be compared
  // like any other result.
  const friends = async (client: TestClient, call: string, userId: number) => {
    const { token } = service.service.sessions.start(client.userId);
    const response = await fetch(`${service.url}/v2/profile/friends/${call}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: JSON.stringify({ userId, user_id: userId }),
    });
    return [response.status, ((await response.json()) as { status?: string }).status];
  };
  expect(await friends(anna, 'add', igor.userId)).toEqual([200, 'pending']);
  // Anna sent the request herself, so she cannot accept it in igor's place.
  expect((await friends(anna, 'accept', igor.userId))[0]).toBe(403);
  expect(await friends(igor, 'accept', anna.userId)).toEqual([200, 'accepted']);
});
