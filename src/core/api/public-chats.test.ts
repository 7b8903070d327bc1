/*
 * Checks which chats are read publicly and how pages, single messages and refusals come back, with
 * `fetch` replaced by `answer`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Chat } from '../records/chat';
import {
  getPublicChannelMessagePreview,
  getPublicChatMessages,
  publicContextHandle,
  publicHistoryHandle,
} from './public-chats';

const answer = vi.fn<(url: string) => Response>();
beforeEach(() => vi.stubGlobal('fetch', async (url: string) => answer(url)));

const chat = (fields: Partial<Chat>) => ({ id: '7', kind: 'channel', privateAccess: false, ...fields }) as Chat;
const visitor = { publicPreview: true, isMember: false };

// The last two columns are the handles for the history and for the messages around one message.
// Both are the chat's id, `7`, even where a login is known. A member gets a handle only for the
// history of a public channel.
test.each([
  ['public channel, member', chat({ isMember: true, openHandle: 'ozera' }), '7', null],
  ['public channel, visitor', chat({ ...visitor, login: 'ozera' }), '7', '7'],
  ['public group, member', chat({ kind: 'group', isMember: true }), null, null],
  ['public group, visitor', chat({ kind: 'group', ...visitor }), '7', '7'],
  ['private channel, visitor', chat({ privateAccess: true, ...visitor }), null, null],
  ['bot, visitor', chat({ kind: 'bot', ...visitor }), null, null],
])('%s', (_case, shown, history, context) => {
  expect([publicHistoryHandle(shown), publicContextHandle(shown)]).toEqual([history, context]);
});

test('a visitor reads page by page, and learns why a chat does not open', async () => {
  // The cursor arrives as the number 4 and is handed on as text, ready to be the next `before`.
  answer.mockReturnValueOnce(Response.json({ chat: { id: 7 }, messages: [{ id: 5, body: 'да' }], prevCursor: 4 }));
  expect(await getPublicChatMessages('озёра', '9', '5')).toMatchObject({ messages: [{ text: 'да' }], prevCursor: '4' });
  expect(answer.mock.calls[0]?.[0]).toBe(
    `/api/chat/public/chats/${encodeURIComponent('озёра')}/messages?limit=50&before=9&around=5`,
  );
  answer.mockReturnValueOnce(Response.json({ chat: { id: 7 }, message: { id: 5 } }));
  // The reply says nothing about `canOpen`, and only an explicit false closes the chat.
  expect(await getPublicChannelMessagePreview('ozera', '5')).toMatchObject({ canOpen: true, message: { id: '5' } });

  answer.mockReturnValueOnce(Response.json({ message: 'Чат закрыт', data: { code: 'PRIVATE' } }, { status: 403 }));
  // `data` is the inner object of the body, taken out of its wrapper, so callers can read the code
  // directly.
  const refusal = { message: 'Чат закрыт', status: 403, data: { code: 'PRIVATE' } };
  await expect(getPublicChatMessages('ozera')).rejects.toMatchObject(refusal);
  // A refusal without a message falls back to the HTTP status as its text.
  answer.mockReturnValueOnce(Response.json({}, { status: 404 }));
  await expect(getPublicChatMessages('ozera')).rejects.toThrow('HTTP 404');
});
