/*
 * Drives a test service mostly as two users, checking both the answers and the events that reach
 * the other side. Many tests share one private chat, and what a test sends stays there for the
 * next, so their order matters and a test that blocks a user or sets a timer has to undo it. A
 * client's call rejects when the service refuses, while fetch returns the status. The event helper
 * waits for a matching event, and heard gives a list, used to show that nothing came. Groups,
 * channels and further users are created where the shared chat does not fit.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { createChat } from '../chats/create-chat.ts';
import { storeMessage } from './store-message.ts';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let anna: TestClient;
let igor: TestClient;
let chatId: number;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
  // Creating the chat does not show it to Igor yet; the first test relies on that.
  chatId = (await anna.call('POST /chats/private', { userId: igor.userId })).chat.id;
});
afterAll(() => service.close());

/**
 * Gives each message its own client id. With a repeated one, the service would return the earlier
 * message.
 */
let sends = 0;
/**
 * The default chat is read at the time of the call, when beforeAll has set it. A clientId in more
 * replaces the counted one.
 */
const send = async (client: TestClient, body: string, more: object = {}, chat = chatId) => {
  sends += 1;
  return (await client.call(`POST /chats/${chat}/messages`, { body, clientId: `pending-${sends}`, ...more })).message;
};

describe('sending', () => {
  it('shows a new private chat to the other user with its first message', async () => {
    // Has to come before anything is sent in the chat.
    expect((await igor.call('GET /chats')).chats).toEqual([]);
    const { id, clientId } = await send(anna, ' Привет! ');
    const { message, chat } = await igor.event('message:new');
    expect(message).toMatchObject({ id, clientId, body: 'Привет!', sender: { login: 'anna' } });
    expect(chat).toMatchObject({ id: chatId, unreadCount: 0, peer: { login: 'anna' }, lastMessage: { from: 'them' } });
    expect((await igor.call('GET /chats')).chats).toMatchObject([{ id: chatId, unreadCount: 1 }]);
    // Igor is connected, which is enough for delivered; he has not read anything.
    expect((await anna.event('message:new')).message.status).toBe('delivered');
  });

  it('refuses a text that is too long instead of cutting it', async () => {
    const tooLong = 'а'.repeat(100_001);
    await expect(send(anna, tooLong)).rejects.toMatchObject({ status: 400 });
    const { id } = await send(anna, 'Глава 1');
    await expect(anna.call(`PATCH /messages/${id}`, { body: tooLong })).rejects.toMatchObject({ status: 400 });
    expect((await anna.call(`GET /chats/${chatId}/messages`)).messages.at(-1)).toMatchObject({ body: 'Глава 1' });
  });

  it('stores a repeated message once, over HTTP and the socket, and does not restore a deleted one', async () => {
    const request = { body: 'Один раз', clientId: 'pending-once' };
    // The three attempts run at the same time, so the check for a repeated client id must hold
    // without waiting for an earlier answer.
    const [first, second, third] = await Promise.all([
      anna.call(`POST /chats/${chatId}/messages`, request),
      anna.fetch(`POST /chats/${chatId}/messages`, request),
      anna.call(`POST /chats/${chatId}/messages`, request),
    ]);
    expect([second.data.message.id, third.message.id]).toEqual([first.message.id, first.message.id]);
    const stored = (await igor.call(`GET /chats/${chatId}/messages`)).messages;
    expect(stored.filter((message) => message.body === 'Один раз')).toHaveLength(1);
    await anna.call(`DELETE /messages/${first.message.id}?scope=all`);
    // The client id outlives the message, which gives 410 and not a second copy.
    expect((await anna.fetch(`POST /chats/${chatId}/messages`, request)).status).toBe(410);
  });

  it('does not let users imitate lines of the service', async () => {
    const asService = (clientId: string) => anna.call(`POST /chats/${chatId}/messages`, { body: 'Звонок', clientId });
    await expect(asService('system:1')).rejects.toMatchObject({ status: 400 });
    // Refused because Anna has not asked for friendship yet. After the request below, the same
    // kind of id passes.
    await expect(asService(`friendreq:${igor.userId}:1`)).rejects.toMatchObject({ status: 400 });
    await anna.fetch(`POST /../profile/friends/add`, { userId: igor.userId });
    expect((await asService(`friendreq:${igor.userId}:2`)).message.clientId).toBe(`friendreq:${igor.userId}:2`);
  });

  it('refuses addresses that run code, and removes secrets from the copies', async () => {
    const attach = (url: string, meta?: object) => send(anna, '', { attachments: [{ kind: 'location', url, meta }] });
    await expect(attach('javascript:alert(1)')).rejects.toMatchObject({ status: 400 });
    const { attachments } = await attach('https://maps.example/?pt=30,60', {
      lat: 60,
      lng: 30,
      refreshToken: 'secret',
    });
    expect(attachments).toMatchObject([{ kind: 'location', meta: { lat: 60, lng: 30 } }]);
    // toMatchObject ignores additional fields, so it would not notice the secret; the whole text
    // is searched instead.
    expect(JSON.stringify(attachments)).not.toContain('secret');
  });

  it('lets nothing pass in both directions after one user has blocked the other, but lets both take back', async () => {
    // Written before the block, because the steps below need a message from each side.
    const [byAnna, byIgor] = [await send(anna, 'Верни ключи'), await send(igor, 'Какие ключи?')];
    const react = (reaction: string) => anna.call(`POST /messages/${byIgor.id}/reactions`, { reaction });
    const pin = (body: object) => anna.call(`POST /chats/${chatId}/pins/${byAnna.id}`, body);
    // The reaction and the pin are set now so that they can be taken back during the block.
    await react('👎');
    await pin({ pinned: true, scope: 'all' });
    await igor.call(`POST /users/${anna.userId}/block`, { blocked: true });
    // The attempts are functions, so each starts only after the one before was refused. The source
    // text of the function names the attempt that fails.
    for (const attempt of [
      () => send(anna, 'Ау'),
      () => send(igor, 'Ау'),
      () => react('🔥'),
      () => pin({ pinned: true, scope: 'all' }),
      () => anna.call(`POST /chats/${chatId}/important/${byAnna.id}`, { important: true, scope: 'all' }),
      () => anna.call(`PATCH /messages/${byAnna.id}`, { body: 'Верни ключи!!!' }),
    ]) {
      await expect(attempt(), String(attempt)).rejects.toMatchObject({ status: 403 });
    }
    // Anna reads during the block. Her own event shows that the mark was handled, but Igor still
    // sees delivered and not read.
    await anna.call(`POST /chats/${chatId}/read`, { messageId: byIgor.id });
    await anna.event('chat:read');
    expect((await igor.call(`GET /chats/${chatId}/messages?limit=1`)).messages).toMatchObject([
      { id: byIgor.id, status: 'delivered' },
    ]);
    // The same reaction again removes it, and removing is allowed.
    expect((await react('👎')).message.reactions).toEqual([]);
    await pin({ pinned: false, scope: 'all' });
    // A pin for oneself does not reach the other user, so the block does not stop it.
    expect((await pin({ pinned: true, scope: 'me' })).chat.pinnedMessages).toHaveLength(1);
    await pin({ pinned: false, scope: 'me' });
    await anna.call(`DELETE /messages/${byAnna.id}?scope=all`);
    // The tests below write in the same chat and need the block lifted.
    await igor.call(`POST /users/${anna.userId}/block`, { blocked: false });
    await send(anna, 'Снова здесь');
  });

  it('forwards a link as it was sent, without its preview', async () => {
    const { id } = await send(anna, 'https://olha.example', { linkPreviewDisabled: true });
    const { messages } = await igor.call('POST /messages/forward', { targetChatId: chatId, messageIds: [id] });
    expect(messages).toMatchObject([{ body: 'https://olha.example', linkPreviewDisabled: true }]);
  });

  it('publishes a scheduled message on time, as the newest one', async () => {
    // Two seconds leave time for the checks of the waiting state before the message goes out.
    const scheduledAt = new Date(Date.now() + 2000).toISOString();
    const waiting = await send(anna, 'С добрым утром', { scheduledAt });
    // Sent while the other one waits, so the published message must get a higher id than this one.
    const later = await send(igor, 'Раньше');
    expect((await anna.call(`GET /chats/${chatId}/scheduled`)).messages).toMatchObject([
      { id: waiting.id, scheduledAt },
    ]);
    expect((await igor.call(`GET /chats/${chatId}/scheduled`)).messages).toEqual([]);
    // For Igor the message does not exist yet, hence 404 and not 403.
    await expect(igor.call(`DELETE /messages/${waiting.id}?scope=all`)).rejects.toMatchObject({ status: 404 });
    const { message } = await igor.event('message:new', (event) => event.message.body === 'С добрым утром');
    expect(message.id).toBeGreaterThan(later.id);
    expect(message.createdAt >= scheduledAt).toBe(true);
    expect((await anna.call(`GET /chats/${chatId}/scheduled`)).messages).toEqual([]);
  });

  it('never sends a scheduled message by itself if its author might not write when it was due', async () => {
    const { id } = await send(anna, 'С годовщиной!', { scheduledAt: new Date(Date.now() + 500).toISOString() });
    await igor.call(`POST /users/${anna.userId}/block`, { blocked: true });
    // Waits until the message has come due during the block. Only then is the block lifted, so the
    // test does not depend on exact times.
    await expect.poll(() => service.service.chats.message(id)?.missed).toBe(true);
    await igor.call(`POST /users/${anna.userId}/block`, { blocked: false });
    // When this second message arrives, the service has sent what was due after the block. The
    // first one must still be waiting then.
    await send(anna, 'Снова можно', { scheduledAt: new Date(Date.now() + 500).toISOString() });
    await igor.event('message:new', (event) => event.message.body === 'Снова можно');
    expect((await anna.call(`GET /chats/${chatId}/scheduled`)).messages).toMatchObject([{ id }]);
    await anna.call(`DELETE /messages/${id}?scope=all`);
  });
});

describe('read marks', () => {
  it('are shown to the others unless the reader hides them, and never move back', async () => {
    const first = await send(anna, 'Раз');
    const second = await send(anna, 'Два');
    await igor.call(`POST /chats/${chatId}/read`, { messageId: first.id });
    // Igor's event has the new count, as one of the two messages is still unread. Anna's has none,
    // which toEqual checks exactly.
    expect(await igor.event('chat:read')).toMatchObject({ userId: igor.userId, messageId: first.id, unreadCount: 1 });
    expect(await anna.event('chat:read')).toEqual({ chatId, userId: igor.userId, messageId: first.id });

    // Id 0 marks everything as read here, and the older id sent after it must not move the mark
    // back.
    await igor.call(`POST /chats/${chatId}/read`, { messageId: 0, silent: true });
    await igor.call(`POST /chats/${chatId}/read`, { messageId: first.id, silent: true });
    expect((await igor.call(`GET /chats/${chatId}`)).chat).toMatchObject({
      unreadCount: 0,
      lastReadMessageId: second.id,
    });
    // Silent reading sends Anna nothing, and below her second message stays at delivered.
    expect(await anna.heard('chat:read')).toEqual([]);
    const { messages } = await anna.call(`GET /chats/${chatId}/messages?limit=2`);
    expect(messages.map((message) => message.status)).toEqual(['read', 'delivered']);
    const { readers } = await anna.call(`GET /chats/${chatId}/messages/${second.id}/audience`);
    expect(readers).toEqual([]);
  });

  it('do not say that somebody has read what was written before anybody joined', async () => {
    const { chat } = await anna.call('POST /chats/group', { title: 'Бригада', memberIds: [] });
    // Nobody else is in the group, so nobody can have received it. A saved chat counts as read in
    // any case.
    expect((await send(anna, 'Все к восьми у склада', {}, chat.id)).status).toBe('sent');
    const saved = await anna.call('POST /chats/saved');
    expect((await send(anna, 'Ключ у сторожа', {}, saved.chat.id)).status).toBe('read');
  });

  it('are about posts, not about the comments before them', async () => {
    const { chat } = await anna.call('POST /chats/channel', { title: 'Голоса', login: 'voices' });
    const { id } = await send(anna, 'Нужен капитан', {}, chat.id);
    await igor.call('POST /chats/voices/join');
    await send(igor, 'Возьмёте меня?', { parentMessageId: id }, chat.id);
    // This post has a higher id than the comment. Reading up to it must not mark the comment as
    // read as well.
    const { id: newest } = await send(anna, 'Ещё нужен волк', {}, chat.id);
    await anna.call(`POST /chats/${chat.id}/read`, { messageId: newest });
    const { messages } = await igor.call(`GET /messages/${id}/comments`);
    expect(messages).toMatchObject([{ body: 'Возьмёте меня?', status: 'delivered' }]);
  });

  it('show which messages have arrived while the other user was away', async () => {
    const vera = await service.join('vera');
    const { chat } = await anna.call('POST /chats/private', { userId: vera.userId });
    vera.socket.disconnect();
    // The service has to notice the disconnection first; until then the message would count as
    // delivered.
    await expect.poll(() => service.service.hub.connectionsOf(vera.userId)).toEqual([]);
    const { id, status } = await send(anna, 'Когда вернёшься?', {}, chat.id);
    expect(status).toBe('sent');
    await service.connect(vera.userId);
    expect((await anna.event('message:edit', ({ message }) => message.id === id)).message.status).toBe('delivered');
  });
});

describe('deleting', () => {
  it('names the deleted message that was the last one before', async () => {
    // Becomes the last message again after the deletion, and the chat then names the id it
    // replaces.
    const kept = await send(anna, 'Останется');
    const { id } = await send(anna, 'Исчезнет');
    await anna.call(`DELETE /messages/${id}?scope=all`);
    expect((await igor.event('message:delete', ({ message }) => message.id === id)).message).toEqual({ id, chatId });
    const replaced = await igor.event('chat:upsert', ({ chat }) => chat.lastMessageSupersedesId === id);
    expect(replaced.chat.lastMessage?.id).toBe(kept.id);
    const again = await anna.fetch(`DELETE /messages/${id}?scope=all`);
    expect(again).toMatchObject({ status: 404, data: { message: 'Сообщение не найдено' } });
  });

  it('for one user keeps the message for the other', async () => {
    const { id } = await send(anna, 'Только у меня');
    await igor.call('POST /messages/delete-bulk', { chatId, messageIds: [String(id)], scope: 'me' });
    expect((await igor.event('message:delete', ({ message }) => message.id === id)).message.deletedForMe).toBe(true);
    expect((await anna.heard('message:delete')).filter(({ message }) => message.id === id)).toEqual([]);
    expect((await igor.call(`GET /chats/${chatId}`)).chat.lastMessage?.id).not.toBe(id);
    expect((await anna.call(`GET /chats/${chatId}`)).chat.lastMessage?.id).toBe(id);
  });

  it('happens automatically when a message expires', async () => {
    // One second is short enough to wait for. The setting is undone at the end, or later messages
    // would vanish too.
    await igor.call(`PATCH /chats/${chatId}`, { selfDestructSeconds: 1 });
    const { id, expiresAt } = await send(anna, 'Прочти и забудь');
    expect(expiresAt).toBeDefined();
    await igor.event('message:delete', ({ message }) => message.id === id);
    await igor.call(`PATCH /chats/${chatId}`, { selfDestructSeconds: 0 });
  });
});

describe('marks', () => {
  it('toggles a reaction, given as a word or an emoji', async () => {
    const { id } = await send(anna, 'Смотри');
    const react = async (reaction: string) => (await igor.call(`POST /messages/${id}/reactions`, { reaction })).message;
    // The word like is stored as the emoji, so sending the emoji afterwards counts as the same
    // reaction and removes it.
    expect((await react('like')).reactions).toEqual([{ reaction: '👍', count: 1, userIds: [igor.userId] }]);
    expect((await anna.event('message:edit', ({ message }) => message.id === id)).message.reactions).toHaveLength(1);
    expect((await react('👍')).reactions).toEqual([]);
    await expect(react('<img>')).rejects.toMatchObject({ status: 400 });
  });

  it('shows pins and important messages only to the right users', async () => {
    const { id } = await send(anna, 'Адрес: Садовая, 4');
    await igor.call(`POST /chats/${chatId}/pins/${id}`, { pinned: true, scope: 'me' });
    await igor.call(`POST /chats/${chatId}/important/${id}`, { important: true, scope: 'me' });
    const pinsOf = async (client: TestClient) => (await client.call(`GET /chats/${chatId}`)).chat.pinnedMessages;
    expect(await pinsOf(igor)).toMatchObject([{ id, body: 'Адрес: Садовая, 4' }]);
    expect(await pinsOf(anna)).toEqual([]);
    expect((await anna.call(`GET /chats/${chatId}/important`)).messages).toEqual([]);
    expect((await igor.call(`GET /chats/${chatId}/important`)).messages).toMatchObject([{ id, important: true }]);
    await anna.call(`POST /chats/${chatId}/pins/${id}`, { pinned: true, scope: 'all' });
    expect(await pinsOf(anna)).toHaveLength(1);
    // Igor takes the pin off for himself. Anna keeps it, since it was set for everybody.
    await igor.call(`POST /chats/${chatId}/pins/${id}`, { pinned: false, scope: 'me' });
    expect([await pinsOf(igor), await pinsOf(anna)]).toMatchObject([[], [{ id }]]);
    await igor.call(`DELETE /messages/${id}?scope=me`);
    expect((await igor.call(`GET /chats/${chatId}/important`)).messages).toEqual([]);
  });

  it('lists the latest pin first, whether it is for everybody or only for the user', async () => {
    const lines = ['Моё', 'Для всех', 'Снова моё'];
    for (const [index, line] of lines.entries()) {
      const { id } = await send(anna, line);
      const [member, scope] = index === 1 ? [anna, 'all'] : [igor, 'me'];
      await member.call(`POST /chats/${chatId}/pins/${id}`, { pinned: true, scope });
      const { pinnedMessages } = (await igor.call(`GET /chats/${chatId}`)).chat;
      // After the second round Igor's list has to be the second line, pinned by Anna for
      // everybody, and then his own first one.
      expect(pinnedMessages.map(({ body }: { body: string }) => body)).toEqual(lines.slice(0, index + 1).reverse());
    }
  });
});

describe('reading', () => {
  it('returns a long history page by page, with each message once', async () => {
    const members = [{ userId: anna.userId }, { userId: igor.userId }];
    const long = createChat(service.service, { type: 'group', title: 'Долгий разговор', members }).id;
    const ids = Array.from({ length: 120 }, (_, index) => {
      return storeMessage(service.service, { chatId: long, senderId: igor.userId, body: `Строка ${index}` }).id;
    });
    const read: number[] = [];
    // The empty cursor leaves before out of the first request; null ends the loop. The pages run
    // from the newest back, hence unshift: 120 messages come as 50, 50 and 20.
    for (let cursor: string | null = ''; cursor !== null;) {
      const page = await anna.call(`GET /chats/${long}/messages?limit=50${cursor && `&before=${cursor}`}`);
      read.unshift(...page.messages.map((message) => message.id));
      cursor = page.prevCursor;
    }
    expect(read).toEqual(ids);

    const around = await anna.call(`GET /chats/${long}/messages?around=${ids[60]}&limit=41`);
    // 41 messages around index 60 are 20 before it, itself and 20 after it: indexes 40 to 80.
    expect(around.messages.map((message) => message.id)).toEqual(ids.slice(40, 81));
    const found = await anna.call(`GET /chats/${long}/messages/search?q=${encodeURIComponent('строка 11')}`);
    // Matches 11 and 110 to 119, which makes 11.
    expect(found.results).toHaveLength(11);
    // An id of a chat that Anna is not in must not spoil the answer for the other.
    const bulk = await anna.call('POST /chats/messages/bulk', { chatIds: [long, 999], limit: 1 });
    expect(bulk.chats).toMatchObject({ [long]: { messages: [{ id: ids.at(-1) }] } });
  });

  it('has each picture of an album in its gallery, also if it was never uploaded here', async () => {
    // All three come in one message, so an id taken from the message alone would appear three
    // times.
    const attachments = ['a', 'b', 'c'].map((name) => ({ kind: 'photo', url: `https://pictures.example/${name}.png` }));
    await send(anna, 'Три кота', { attachments });
    const { items } = await igor.call(`GET /chats/${chatId}/media?kind=photo`);
    expect(new Set((items as { id: unknown }[]).map(({ id }) => id)).size).toBe(3);
  });

  it('finds polls, files and recordings by their words, but no pictures, whose names nobody sees', async () => {
    await anna.call(`POST /chats/${chatId}/polls`, { question: 'Берём Палатку?', options: ['Да', 'Нет'] });
    // The file and the photo have the same name, and only the file may be found by it.
    const attach = (kind: string) => ({ attachments: [{ kind, url: 'https://files.example/1', name: 'палатка.pdf' }] });
    await send(anna, 'Инструкция', attach('file'));
    await send(anna, '', attach('photo'));
    const voice = { kind: 'voice', url: 'https://files.example/2', transcription: 'Палатка у меня' };
    await send(anna, '', { attachments: [voice] });
    const found = await igor.call(`GET /chats/${chatId}/messages/search?q=${encodeURIComponent('палатк')}`);
    // The lengths of the arrays must match too, so a fourth result for the photo would fail. The
    // newest comes first.
    expect(found.results).toMatchObject([
      { text: 'Палатка у меня' },
      { text: 'палатка.pdf' },
      { text: 'Берём Палатку?' },
    ]);
  });

  it('is refused to strangers, for messages and for their chat', async () => {
    const stranger = await service.join('stranger');
    const { id } = await send(anna, 'Между нами');
    for (const request of [
      `GET /chats/${chatId}`,
      `GET /chats/${chatId}/messages`,
      `GET /chats/${chatId}/messages?around=${id}`,
      `GET /messages/${id}/comments`,
      `POST /messages/${id}/reactions`,
      `POST /chats/${chatId}/read`,
      `PATCH /messages/${id}`,
      `GET /chats/peer:17`,
    ]) {
      // One body serves all the requests. The request text names the one that fails.
      await expect(stranger.call(request, { reaction: 'like', body: 'Я' }), request).rejects.toHaveProperty(
        'ok',
        false,
      );
    }
    // The target chat is checked before the messages, and a stranger to it gets 404.
    await expect(
      stranger.call('POST /messages/forward', { targetChatId: chatId, messageIds: [id] }),
    ).rejects.toMatchObject({ status: 404 });
  });
});
