/*
 * Tests bots from the outside, through the routes and events of a running test service: one that
 * the service runs itself, and several that belong to a user. The service and its two clients are
 * shared by all tests, so each test registers its bot under a username of its own. Igor owns the
 * bots, while Anna is mostly the customer who joins, writes to and blocks them.
 */
import { createServer } from 'node:http';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { createBot } from './bot-rows.ts';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let anna: TestClient;
let igor: TestClient;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
});
afterAll(() => service.close());
// LOCAL_BOTS is set by a single test and must not stay on for the ones after it.
afterEach(() => vi.unstubAllEnvs());

/**
 * Picks messages by the presence of `senderBotId`, so that a message written by a person isn't
 * mistaken for the bot's answer.
 */
const fromBot = (client: TestClient) => client.event('message:new', ({ message }) => 'senderBotId' in message);

describe('a bot that the service runs', () => {
  it('answers /start and the press of its buttons', async () => {
    // The row is written directly, because `POST /bots` has no field for a script.
    createBot(service.service, { ownerId: igor.userId, name: 'Мелочи', username: 'trifles', script: 'trifles' });
    const { chat } = await anna.call('POST /bots/trifles/join');
    expect(chat).toMatchObject({ type: 'bot', isMember: true, bot: { name: 'Мелочи', enabled: true } });
    await anna.call(`POST /chats/${chat.id}/messages`, { body: '/start' });
    const greeting = (await fromBot(anna)).message;
    expect(greeting).toMatchObject({ chatId: chat.id, senderBot: { username: 'trifles' } });
    expect(greeting.body).toContain('Здравствуйте, Anna!');
    await anna.call(`POST /messages/${greeting.id}/buttons`, { data: 'coin' });
    expect((await fromBot(anna)).message.body).toMatch(/^(?:Орёл|Решка)$/);
    // The greeting has a "coin" button but none with the data "rm", hence 404. After the block
    // even "coin", which worked a moment ago, gives 403.
    const press = (data: string) => anna.call(`POST /messages/${greeting.id}/buttons`, { data });
    await expect(press('rm')).rejects.toMatchObject({ status: 404 });
    await anna.call(`POST /chats/${chat.id}/bot/block`, { blocked: true });
    await expect(press('coin')).rejects.toMatchObject({ status: 403 });
  });
});

describe('a bot of a user', () => {
  it('receives messages on its server and answers with its token', async () => {
    // The bot's server below listens on localhost, which `callWebhook` reaches by a plain fetch
    // only with this setting.
    vi.stubEnv('LOCAL_BOTS', '1');
    // The mixed case is deliberate: the handle has to come back in lower case.
    const { bot, token } = await igor.call('POST /bots', { name: 'Погода', username: 'Weather_Bot' });
    expect(bot).toMatchObject({ username: 'weather_bot', enabled: true, visibility: 'public' });

    // Resolves with the first update that reaches the bot's server. Registering the webhook,
    // joining and writing all happen in the `listen` callback, because port 0 lets the system
    // choose a port that is known only then.
    const updates: Promise<{ headers: object; body: string }> = new Promise((resolve) => {
      const server = createServer(async (request, response) => {
        const body = (await request.toArray()).join('');
        response.end();
        // One update is enough for this test, so the server stops accepting connections after it.
        server.close();
        resolve({ headers: request.headers, body });
      }).listen(0, async () => {
        const address = server.address();
        const port = typeof address === 'object' && address?.port;
        await igor.call('POST /bots/weather_bot/webhook', {
          webhookUrl: `http://localhost:${port}/`,
          secret: 'letmein',
        });
        const { chat } = await anna.call('POST /bots/weather_bot/join');
        await anna.call(`POST /chats/${chat.id}/messages`, { body: 'Будет дождь?', clientId: 'pending-1' });
      });
    });
    const { headers, body } = await updates;
    expect(headers).toMatchObject({ 'x-chat-bot': 'weather_bot', 'x-chat-secret': 'letmein' });
    const { type, message } = JSON.parse(body);
    expect({ type, message }).toMatchObject({
      type: 'message',
      message: { text: 'Будет дождь?', fromUserId: anna.userId },
    });

    // Goes to the chat named in the update, which is how a bot learns where to answer.
    const answer = {
      chatId: message.chatId,
      text: 'После обеда.',
      buttons: [[{ text: 'Завтра?', callbackData: 'next' }]],
    };
    // `fetch` hands back the response with its status, so the refused token can be checked without
    // a rejected promise.
    const say = (secret: unknown) => igor.fetch(`POST /bot/${String(secret)}/sendMessage`, answer);
    expect((await say('guess')).status).toBe(401);
    expect((await say(token)).status).toBe(200);
    expect((await fromBot(anna)).message).toMatchObject({
      body: 'После обеда.',
      inlineKeyboard: [[{ text: 'Завтра?' }]],
    });
  });

  it('posts in channels only as an administrator, and does not write to users who have blocked it', async () => {
    // `createBot` stores no token hash, so the bot can't write until the token route has issued a
    // token.
    const bot = createBot(service.service, { ownerId: igor.userId, name: 'Вестник', username: 'herald' });
    const { token } = await igor.call('POST /bots/herald/token');
    const say = async (chatId: unknown) =>
      (await igor.fetch(`POST /bot/${String(token)}/sendMessage`, { chatId, body: 'Новости' })).status;
    const { chat: channel } = await igor.call('POST /chats/channel', { title: 'Новости' });
    // The same call is made at three stages: as a stranger to the channel (403), as a plain member
    // (403) and as an administrator (200).
    expect(await say(channel.id)).toBe(403);
    await igor.call(`POST /chats/${channel.id}/members`, { memberIds: [{ id: bot.id, type: 'bot' }] });
    expect(await say(channel.id)).toBe(403);
    await igor.call(`PATCH /chats/${channel.id}/members/${bot.id}`, { role: 'admin', memberType: 'bot' });
    expect(await say(channel.id)).toBe(200);

    // In a chat with a person no role is needed; joining is enough until that person blocks the
    // bot.
    const { chat } = await anna.call('POST /bots/herald/join');
    expect(await say(chat.id)).toBe(200);
    await anna.call(`POST /chats/${chat.id}/bot/block`, { blocked: true });
    expect(await say(chat.id)).toBe(403);
  });

  it('answers in the topic or thread where it was asked', async () => {
    // This bot has neither a script nor a webhook, so the answer to /help below has to come from
    // the service itself.
    const own = createBot(service.service, { ownerId: igor.userId, name: 'Справка', username: 'helper' });
    const { token } = await igor.call('POST /bots/helper/token');
    const open = async (kind: string) => {
      const { chat } = await igor.call(`POST /chats/${kind}`, { title: 'Дача' });
      await igor.call(`POST /chats/${chat.id}/members`, { memberIds: [{ id: own.id, type: 'bot' }] });
      await igor.call(`PATCH /chats/${chat.id}/members/${own.id}`, { role: 'admin', memberType: 'bot' });
      return chat.id;
    };
    const [group, channel] = [await open('group'), await open('channel')];
    const { topic } = (await igor.call(`POST /chats/${group}/topics`, { title: 'Дорога', color: '#00A500' })) as {
      topic?: { id: number };
    };
    const { message: post } = await igor.call(`POST /chats/${channel}/messages`, { body: 'Открыли сезон' });
    // `place` is used twice: it is sent with the question and then expected in the answer. For the
    // group it is a topic, for the channel the post whose thread is meant.
    for (const [chatId, place] of [
      [group, { topicId: topic?.id }],
      [channel, { parentMessageId: post.id }],
    ] as const) {
      const { message: question } = await igor.call(`POST /chats/${chatId}/messages`, { body: '/help', ...place });
      // Both rounds listen with the same client, so the chat id is compared as well.
      const { message: answer } = await igor.event(
        'message:new',
        ({ message }) => message.chatId === chatId && 'senderBotId' in message,
      );
      expect(answer).toMatchObject(place);
      // Names only the question and neither topic nor thread; the service has to derive the place
      // from the message replied to.
      const reply = { chatId, body: 'В девять', replyToId: question.id };
      expect((await igor.call(`POST /bot/${String(token)}/sendMessage`, reply)).message).toMatchObject(place);
    }
  });

  it('cannot be reached by others while it is private or switched off', async () => {
    await igor.call('POST /bots', { name: 'Свой', username: 'own_bot' });
    await igor.call('PATCH /bots/own_bot', { privateAccess: true });
    await expect(anna.call('POST /bots/own_bot/join')).rejects.toMatchObject({ status: 403 });
    // This refusal comes from the check of ownership and would be the same for a public bot.
    await expect(anna.call('POST /bots/own_bot/token')).rejects.toMatchObject({ status: 403 });
    // The bot is made public again so that Anna can join. The last refusal is then due to the
    // switch alone, in a chat that already exists.
    await igor.call('PATCH /bots/own_bot', { privateAccess: false });
    const { chat } = await anna.call('POST /bots/own_bot/join');
    await igor.call('POST /bots/own_bot/enabled', { enabled: false });
    await expect(anna.call(`POST /chats/${chat.id}/messages`, { body: 'Ты здесь?' })).rejects.toMatchObject({
      status: 403,
    });
  });
});
