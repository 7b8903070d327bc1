/*
 * Checks how edits and deletions reach the quotes and pins of chat 7 while message 5 itself is not
 * in its list. The handlers are taken from the mocked registration and called directly, and the
 * results are read from the chat store.
 */
import { expect, test, vi } from 'vitest';
import type { Chat } from '../records/chat';
import { transformMessage } from '../records/transform-message';
import { useChatStore } from '../stores/chat-store';
import './message-copies';
import { addSocketHandlers } from './realtime-sync';

vi.mock('./realtime-sync', async (load) => ({ ...(await load<object>()), addSocketHandlers: vi.fn() }));

/**
 * Importing './message-copies' registers its handlers at once, so the first recorded call already
 * holds them as its first argument.
 */
const [[handlers = {}] = []] = vi.mocked(addSocketHandlers).mock.calls;
const hear = (event: string, message: object) => handlers[event]?.({ message: { chatId: 7, ...message } });
const chat = () => useChatStore.getState().chats[0];

test('quotes and pins follow a message that is not loaded', async () => {
  const answer = { id: 31, replyPreview: { id: 5, body: 'счёт 17', quote: 'счёт' } };
  const [messages, pinnedMessages] = [[transformMessage(answer, null)], [{ id: '5', body: 'счёт 17' }]];
  useChatStore.setState({ chats: [{ id: '7', kind: 'group', messages, pinnedMessages } as unknown as Chat] });
  await hear('message:delete', { id: 5, deletedForMe: true });
  await hear('message:edit', { id: 5, body: 'счёт 17', editedAt: '2025-03-02T09:30:00.000Z' });
  // Still the same array: a deletion for one person leaves quotes alone, and an edit to equal
  // words patches no message.
  expect(chat()?.messages).toBe(messages);

  await hear('message:edit', { id: 5, body: 'счёт 71', editedAt: '2025-03-02T09:31:00.000Z' });
  const replyTo = { id: '5', text: 'счёт 71', quote: 'счёт' };
  expect(chat()).toMatchObject({ pinnedMessages: [{ body: 'счёт 71' }], messages: [{ replyTo }] });
  await hear('message:delete', { id: 5 });
  expect(chat()).toMatchObject({ messages: [{ replyTo: undefined }] });
});
