/*
 * Checks message sending from end to end, with two clients on one running service. Both tests use
 * the private chat made in `beforeAll`, so messages of the first are still there in the second.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let anna: TestClient;
let igor: TestClient;
let chatId: number;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
  chatId = (await anna.call('POST /chats/private', { userId: igor.userId })).chat.id;
});
afterAll(() => service.close());

describe('sending', () => {
  it('brings a new private chat to the other person with its first message', async () => {
    // The chat already exists, but stays out of the other person's list until it has a message.
    expect((await igor.call('GET /chats')).chats).toEqual([]);
    await anna.call(`POST /chats/${chatId}/messages`, { body: ' Привет! ', clientId: 'pending-1' });
    const { message, chat } = await igor.event('message:new');
    expect(message).toMatchObject({ chatId, body: 'Привет!', clientId: 'pending-1', sender: { login: 'anna' } });
    // The event is expected to say 0 unread, while the list read afterwards says 1. The count in
    // the event leaves out the message that it brings.
    expect(chat).toMatchObject({ id: chatId, unreadCount: 0, peer: { login: 'anna' }, lastMessage: { from: 'them' } });
    expect((await igor.call('GET /chats')).chats).toMatchObject([{ id: chatId, unreadCount: 1 }]);
    expect((await anna.event('message:new')).message.status).toBe('delivered');
  });

  it('stores a repeated send once, over whichever way it comes', async () => {
    const send = { body: 'Один раз', clientId: 'pending-2' };
    // Sent in parallel with one `clientId`, so no send can rely on another having finished.
    const [first, second, third] = await Promise.all([
      anna.call(`POST /chats/${chatId}/messages`, send),
      anna.fetch(`POST /chats/${chatId}/messages`, send),
      anna.call(`POST /chats/${chatId}/messages`, send),
    ]);
    expect(second.data.message.id).toBe(first.message.id);
    expect(third.message.id).toBe(first.message.id);
    const { messages } = await igor.call(`GET /chats/${chatId}/messages`);
    // Filters by text because the chat may also hold the greeting from the first test.
    expect(messages.filter((message) => message.body === 'Один раз')).toHaveLength(1);
  });
});
