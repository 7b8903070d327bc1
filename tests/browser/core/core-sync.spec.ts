/*
 * Checks that the client's core keeps several signed-in pages in step, without any screens. A test
 * calls a core module on one page, the change travels through the service, and `expect.poll` reads
 * the other page's state until it has arrived. The first tests follow live changes between people,
 * between one person's devices, and in presence. The later ones take something away, such as
 * socket answers, the line or the service, and look at what the core falls back on. The last one
 * looks for the plain text of a secret chat on the wire and in storage.
 */
import { randomUUID } from 'node:crypto';
import type { Chat } from '../../../src/core/records/chat.ts';
import type { CoreClient } from '../support/core-client.ts';
import { expect, test } from '../support/core-client.ts';

/**
 * Goes straight to the socket request and so bypasses the composer, which is fine for plain chats.
 * Each call makes a new client id, so equal texts sent twice remain two messages.
 */
const send = (client: CoreClient, chatId: string, body: string) =>
  client.call<{ message: { id: number } }>('api/socket-request', 'socketApiRequest', {
    method: 'POST',
    path: `/chats/${chatId}/messages`,
    body: { body, clientId: `pending-${randomUUID()}` },
  });

const request = (client: CoreClient, method: string, path: string, body: Record<string, unknown>) =>
  client.call('api/socket-request', 'socketApiRequest', { method, path, body });

/** Creates a group of two people, and waits until both have it in their lists. */
async function openGroup(anna: CoreClient, igor: CoreClient, title: string): Promise<string> {
  const igorId = await igor.call<string>('stores/signed-in-user', 'getSignedInUserId');
  const { chat } = await anna.call<{ chat: { id: string } }>('api/new-chats-api', 'createGroupChat', title, [igorId]);
  // Waiting for both sides matters, because the tests go on to change the chat and read it from
  // either list. The roles also show that each page got its own view of the group: the maker is
  // its owner, the other a member.
  await expect.poll(() => igor.chat(chat.id)).toMatchObject({ name: title, myRole: 'member' });
  await expect.poll(() => anna.chat(chat.id)).toMatchObject({ name: title, myRole: 'owner' });
  return chat.id;
}

test('changes by one person in a chat reach the other at once', async ({ openCoreAs }) => {
  const [anna, igor] = await Promise.all([openCoreAs('anna'), openCoreAs('igor')]);
  const igorId = await igor.call<string>('stores/signed-in-user', 'getSignedInUserId');
  const chatId = await openGroup(anna, igor, 'Причал');
  await Promise.all([anna.hearOnly(), igor.hearOnly()]);

  await send(anna, chatId, 'первое');
  const { message } = await send(anna, chatId, 'Едем в субботу?');
  // The service answers with a number, while the core's records carry ids as strings. The
  // reactions go the other way: their user ids are numbers, hence `Number(igorId)` below.
  const id = String(message.id);
  await expect.poll(() => igor.texts(chatId)).toEqual(['первое', 'Едем в субботу?']);
  // Igor has not opened the chat, so both messages count as unread.
  await expect.poll(() => igor.chat(chatId)).toMatchObject({ unread: 2, lastMessageId: id });

  await igor.act('setActiveChatId', chatId);
  // Marks the second message, and the first is covered with it: the count falls from 2 to 0. Anna
  // learns of it through the status of her own message.
  await igor.call('api/chat-actions-api', 'markRead', chatId, id);
  await expect.poll(async () => (await anna.messages(chatId)).at(-1)?.status).toBe('read');
  await expect.poll(() => igor.chat(chatId)).toMatchObject({ unread: 0 });

  await anna.call('api/message-actions-api', 'editMessage', id, 'Едем в воскресенье?');
  await expect.poll(() => igor.texts(chatId)).toEqual(['первое', 'Едем в воскресенье?']);
  await igor.call('api/message-actions-api', 'addReaction', id, '👍');
  const reactions = async () => (await anna.messages(chatId)).at(-1)?.reactions;
  await expect.poll(reactions).toMatchObject([{ reaction: '👍', userIds: [Number(igorId)] }]);

  // Sends raw events over the socket that Igor's page already holds. `action` is left out for the
  // stop, which needs only the chat.
  const igorIs = (event: string, action?: string) =>
    igor.page.evaluate(
      async ([name, payload]) => {
        // The cast to `string` keeps TypeScript from resolving a path that only the dev server can
        // answer.
        const { getSocket } = await import('/src/core/connection/socket.ts' as string);
        getSocket().emit(name, payload);
      },
      [event, { chatId, action }] as const,
    );
  await igorIs('typing:start', 'recording_voice');
  // The entry has to be seen before the stop is sent. Otherwise the empty list below could be the
  // state before the start, and the check would pass without proving anything.
  await expect.poll(() => anna.typing()).toEqual([[chatId, 'recording_voice']]);
  await igorIs('typing:stop');
  await expect.poll(() => anna.typing()).toEqual([]);

  // The message is pinned before it is deleted, because the deletion also has to take the pin
  // away. Waiting for the pin on Igor's page makes the empty list afterwards a real change.
  await request(anna, 'POST', `/chats/${chatId}/pins/${id}`, { pinned: true, scope: 'all' });
  await expect.poll(async () => (await igor.chat(chatId))?.pinnedMessages).toMatchObject([{ id }]);
  await anna.call('api/message-deletion', 'deleteMessage', chatId, id);
  await expect.poll(() => igor.texts(chatId)).toEqual(['первое']);
  await expect.poll(() => igor.chat(chatId)).toMatchObject({ pinnedMessages: [] });

  await anna.call('api/chat-actions-api', 'deleteChat', chatId);
  await expect.poll(() => igor.chat(chatId)).toBeUndefined();
});

test('changes on one device reach the user’s other device', async ({ openCoreAs }) => {
  // Two pages are signed in as the same person and stand for two devices. Igor is there to send
  // something that neither of them wrote.
  const [desk, phone, igor] = await Promise.all([openCoreAs('anna'), openCoreAs('anna'), openCoreAs('igor')]);
  const chatId = await openGroup(desk, igor, 'Мастерская');
  const onPhone = (fields: Record<string, unknown>) => expect.poll(() => phone.chat(chatId)).toMatchObject(fields);
  // Fixes the starting values on the phone, so that each later match comes from a change made on
  // the desk or by Igor.
  await onPhone({ archived: false, muted: false, pinned: false, unread: 0 });
  await Promise.all([desk.hearOnly(), phone.hearOnly()]);

  await request(desk, 'PATCH', `/chats/${chatId}`, { pinned: true });
  await onPhone({ pinned: true });
  // The bulk request takes numeric ids. It is awaited before the next one, so the chat is muted
  // first and archived second.
  await request(desk, 'POST', '/chats/bulk', { chatIds: [Number(chatId)], action: 'mute' });
  await request(desk, 'POST', '/chats/bulk', { chatIds: [Number(chatId)], action: 'archive' });
  await onPhone({ muted: true, archived: true });

  // An answer brings a muted chat back from the archive too, on every device.
  await send(igor, chatId, 'Лак высох');
  await onPhone({ archived: false, unread: 1 });
  expect(await phone.rowText(chatId)).toBe('Лак высох');
  await expect.poll(() => desk.chat(chatId)).toMatchObject({ archived: false, unread: 1 });
  // Without a message id the whole chat is marked as read, and the phone's count falls from 1 to
  // 0.
  await desk.call('api/chat-actions-api', 'markRead', chatId);
  await onPhone({ unread: 0 });

  // The draft event is caught on the phone and written into the page title, where the test can
  // wait for it. The handler has to be in place before the desk saves its draft.
  await phone.page.evaluate(async () => {
    const { addSocketHandlers } = await import('/src/core/realtime/realtime-sync.ts' as string);
    addSocketHandlers({ 'chat:draft': (event: { draft: string }) => (document.title = event.draft) });
  });
  await desk.call('api/chat-actions-api', 'setChatDraftHttp', chatId, 'Приеду к');
  await expect(phone.page).toHaveTitle('Приеду к');
});

test('the presence of people is up to date', async ({ openCoreAs }) => {
  // Triples the time limit of the test, which the wait of up to 60 seconds below needs.
  test.slow();
  const marina = await openCoreAs('marina');
  const pavel = await openCoreAs('pavel');
  const pavelId = await pavel.call<string>('stores/signed-in-user', 'getSignedInUserId');
  const chat = await marina.call<{ id: string }>('api/chats-api', 'createPrivateChat', pavelId);
  // Puts the chat into the list by hand, since the poll reads it from there.
  await marina.act('upsertChat', chat);
  // Being online has to be seen first; only then is the later false a change and not a starting
  // value.
  await expect.poll(() => marina.chat(chat.id)).toMatchObject({ online: true });
  await pavel.page.close();
  // If a page closes right after it has connected, the service notices this only by a missing ping.
  const seenOff = expect.poll(() => marina.chat(chat.id), { timeout: 60_000 });
  await seenOff.toMatchObject({ online: false, lastSeenAt: expect.any(String) });
});

test('a silent socket delays the chat list by 800 ms, but the list still loads', async ({ openCoreAs, service }) => {
  const igor = await openCoreAs('igor');
  // The first load must be over before the socket is silenced, or it would use up some of the
  // dropped answers.
  await expect.poll(async () => (await igor.chats()).length).toBeGreaterThan(0);
  // The page may still ask for the list by itself, too.
  await service.disturb({ via: 'socket', path: '^/chats\\?', drop: true, times: 9 });
  const startedAt = Date.now();
  const chats = await igor.call<unknown[]>('api/chats-api', 'getChatsHttp');
  expect(chats.length).toBe((await igor.chats()).length);
  // A quicker answer would mean that the socket was not given its time. There is no upper bound,
  // because that would depend on the speed of the machine.
  expect(Date.now() - startedAt).toBeGreaterThanOrEqual(800);
});

test('after a break, the open chat is told to look for missed messages, and a closed one loads them in order', async ({
  openCoreAs,
  service,
}) => {
  const [anna, igor] = await Promise.all([openCoreAs('anna'), openCoreAs('igor')]);
  const chatId = await openGroup(anna, igor, 'Связь');
  await send(anna, chatId, '1');
  await igor.act('setActiveChatId', chatId);
  await expect.poll(() => igor.texts(chatId)).toEqual(['1']);
  // The title serves as a signal again. The listener has to be there before the break, as the hint
  // may come right after the reconnection.
  await igor.page.evaluate(async () => {
    const { onAppEvent } = await import('/src/core/events.ts' as string);
    onAppEvent('chat-message-hint', (hint: { chatId: string }) => (document.title = hint.chatId));
  });

  await igor.page.context().setOffline(true);
  await service.dropSockets('igor');
  // Each send is awaited before the next, which fixes the order that is checked at the end.
  for (const text of ['2', '3', '4']) await send(anna, chatId, text);
  // Offline, this refresh is bound to fail, and the failure is swallowed. What matters is the next
  // line: the attempt leaves the known messages as they are.
  await igor.call('realtime/chat-list-loader', 'refreshChatsHttp').catch(() => undefined);
  expect(await igor.texts(chatId)).toEqual(['1']);

  await igor.page.context().setOffline(false);
  await expect(igor.page).toHaveTitle(chatId);
  // While the chat was open, the core only gave the hint and left the loading to the screen. Once
  // it is closed, message 5 makes the core fetch 2, 3 and 4 itself and place them before it,
  // instead of showing 1 followed by 5.
  await igor.act('setActiveChatId', null);
  await send(anna, chatId, '5');
  await expect.poll(() => igor.texts(chatId)).toEqual(['1', '2', '3', '4', '5']);
});

for (const place of ['browser', 'phone']) {
  test(`without the service, the chat list and the last messages come from the ${place}`, async ({ openCoreAs }) => {
    const [anna, igor] = await Promise.all([openCoreAs('anna'), openCoreAs('igor', { inShell: place === 'phone' })]);
    const chatId = await openGroup(anna, igor, 'Память');
    await send(anna, chatId, 'Запомни');
    await expect.poll(() => igor.texts(chatId)).toEqual(['Запомни']);
    const savedMessages = () => igor.call('cache/chat-cache', 'cacheLoadMessages', chatId);
    // Saving happens after the message is shown. Both stores have to be written before the service
    // is cut off, otherwise the reload could find them empty.
    await expect.poll(savedMessages).toMatchObject([{ text: 'Запомни' }]);
    await expect.poll(() => isChatSaved(igor, chatId)).toBe(true);

    // Cuts off the service's answers but lets the page itself load: `/api/chats` is refused, while
    // `/src/core/events.ts` still comes from the dev server.
    await igor.page.context().route(
      ({ pathname }) => /^\/(?:api|v2)\//.test(pathname),
      (route) => route.abort(),
    );
    await igor.open();
    await expect.poll(() => igor.texts(chatId)).toEqual(['Запомни']);
    expect(await igor.rowText(chatId)).toBe('Запомни');
  });
}

test('a secret chat is readable only on the screens of its two members', async ({ openCoreAs, visits }) => {
  const seenOnTheWire: string[] = [];
  // The listeners are attached when the context begins, before its pages open, so the first frames
  // and requests are recorded too.
  visits.onBegin = async (context) => {
    context.on('page', (page) =>
      page.on('websocket', (socket) => {
        socket.on('framesent', ({ payload }) => seenOnTheWire.push(String(payload)));
        socket.on('framereceived', ({ payload }) => seenOnTheWire.push(String(payload)));
      }),
    );
    context.on('request', (sent) => seenOnTheWire.push(sent.postData() ?? ''));
  };
  const [marina, pavel] = await Promise.all([openCoreAs('marina'), openCoreAs('pavel')]);
  // Both public keys are uploaded before the chat is made, so each side's key is there when the
  // other needs it.
  await Promise.all([marina, pavel].map((client) => client.call('secret/device-keys', 'uploadSecretChatPublicKey')));
  const pavelId = await pavel.call<string>('stores/signed-in-user', 'getSignedInUserId');
  const { id: chatId } = await marina.call<{ id: string }>('api/new-chats-api', 'createSecretChat', pavelId);
  await expect.poll(() => pavel.chat(chatId)).toMatchObject({ kind: 'secret' });

  const text = 'Пароль: ольха';
  // Uses the composer's way of sending, because `send` above would put the text on the wire as it
  // stands. The leading `../` steps out of `/src/core`, the folder in which `call` looks for
  // modules.
  await marina.call('../composer/sending/send-conversation-message', 'sendConversationMessage', chatId, { text });
  for (const client of [marina, pavel]) {
    await expect.poll(() => client.texts(chatId)).toEqual(['Пароль: ольха']);
    expect(await client.rowText(chatId)).toBe('Пароль: ольха');
  }
  // This has to hold as well as the next line: it shows that encrypted messages were recorded at
  // all. With nothing recorded, the absence of the word would prove nothing.
  expect(seenOnTheWire.join()).toContain('"E2EE:');
  expect(seenOnTheWire.join()).not.toContain('ольха');

  // Searching the storage makes sense only after the message has reached it.
  await expect.poll(() => isChatSaved(pavel, chatId)).toBe(true);
  for (const client of [marina, pavel]) expect(await readEverythingStored(client)).not.toContain('ольха');
  // After a fresh load the row must be readable again, although the stored records do not contain
  // the text.
  await pavel.open();
  await expect.poll(() => pavel.rowText(chatId)).toBe('Пароль: ольха');
});

/** Whether the stored chat list has the newest message of this chat. */
async function isChatSaved(client: CoreClient, chatId: string): Promise<boolean> {
  const userId = await client.call<string>('stores/signed-in-user', 'getSignedInUserId');
  const saved = await client.call<Pick<Chat, 'id' | 'lastMessageId'>[]>('cache/chat-cache', 'cacheLoadChats', userId);
  const shown = (await client.chats()).find(({ id }) => id === chatId);
  // The middle condition guards against a chat without messages: two missing ids would be equal
  // and would pass for a saved message. With it, a missing id never counts as saved.
  return saved.some(
    ({ id, lastMessageId }) => id === chatId && lastMessageId && lastMessageId === shown?.lastMessageId,
  );
}

/** All records of all databases and the local storage as text. */
const readEverythingStored = (client: CoreClient): Promise<string> =>
  client.page.evaluate(async () => {
    // A bare `idb` cannot be resolved inside the page, so the module is fetched by its path from
    // the dev server.
    const { openDB } = (await import('/node_modules/idb/build/index.js' as string)) as typeof import('idb');
    // Spreading copies the entries of the local storage into a plain object, which
    // `JSON.stringify` then writes out with the records.
    const found: unknown[] = [{ ...localStorage }];
    for (const { name = '' } of await indexedDB.databases()) {
      // Opened without a version, a database keeps the one it has, so reading does not start an
      // upgrade.
      const db = await openDB(name);
      for (const store of db.objectStoreNames) found.push(await db.getAll(store));
      // An open connection could block the app when it later wants to upgrade or delete this
      // database.
      db.close();
    }
    return JSON.stringify(found);
  });
