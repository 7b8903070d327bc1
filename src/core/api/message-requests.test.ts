/*
 * Checks the requests that change, find, forward and delete messages or mark a chat as read, with
 * both ways to the service mocked. Calls to `socketApiRequest` are read back through `sent`, and
 * file deletions, which go through `apiFetch`, through `deletedFiles`. Before each test the
 * recorded calls are dropped and the socket's reply is set back to an empty object, so a test that
 * needs another reply sets its own first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Message } from '../records/message';
import { useSettingsStore } from '../stores/settings-store';
import { apiFetch } from './api-fetch';
import { markRead } from './chat-actions-api';
import { mediaAttachmentIdForDeletion } from './media-cleanup';
import { addReaction, editMessage, forwardMessages, searchInChat, unwrapMessageReply } from './message-actions-api';
import {
  deleteMessageAndMedia,
  deleteMessagesAndMediaBulk,
  deleteMessagesBulkRequest,
  getMessageMediaAttachments,
} from './message-deletion';
import { socketApiRequest } from './socket-request';

vi.mock('./api-fetch', () => ({ apiFetch: vi.fn(async () => ({})) }));
vi.mock('./sender');
vi.mock('./socket-request', () => ({ socketApiRequest: vi.fn() }));

const request = vi.mocked(socketApiRequest);
/**
 * Requests may leave out the method, which then counts as GET, so the search below shows up as
 * `GET /chats/7/...`.
 */
const sent = () => request.mock.calls.map(([{ method = 'GET', path, body }]) => [`${method} ${path}`, body]);

/**
 * The attachment and `mediaUrl` point to the same file, so a file that was counted twice would
 * show. The file's id has an `a` in front (`a5` for message `5`) to tell it from the message's id.
 */
const photo = (id: string, fields: Partial<Message> = {}): Message => ({
  id,
  from: 'me',
  kind: 'photo',
  text: '',
  time: '',
  attachments: [{ kind: 'photo', url: `/media/attachments/${id}.png`, attachmentId: `a${id}` }],
  mediaUrl: `/media/attachments/${id}.png`,
  ...fields,
});

beforeEach(() => {
  vi.clearAllMocks();
  // `clearAllMocks` drops recorded calls but not a reply that an earlier test set, so the empty
  // reply has to be set again.
  request.mockResolvedValue({});
});

test('the message of a reply is found at every possible place', () => {
  const message = { id: 5, body: 'да' };
  const replies = [{ message }, { data: { message } }, { data: message }, message];
  expect(replies.map(unwrapMessageReply)).toEqual(replies.map(() => message));
  // An object without a message, such as `{ ok: true }`, must give null and not pass for a message
  // itself.
  expect([{ data: { ok: true } }, {}, null, 'ok'].map(unwrapMessageReply)).toEqual([null, null, null, null]);
});

test('a change counts only after the service has confirmed it', async () => {
  // The reply is still the empty object here: a request that went through without returning the
  // message counts as a failure.
  await expect(editMessage('5', 'нет')).rejects.toThrow('Сервер не подтвердил изменение сообщения');
  request.mockResolvedValue({ message: { id: 5, chatId: 7, body: 'нет', editedAt: '2025-03-01T09:30:00.000Z' } });
  expect(await editMessage('5', 'нет', [])).toMatchObject({ id: '5', text: 'нет' });
  expect(sent().at(-1)).toEqual(['PATCH /messages/5', { body: 'нет', attachments: [] }]);
  expect(await addReaction('pending-1', '👍')).toBeNull();
  // The two calls are the unconfirmed and the confirmed edit. The reaction to `pending-1` sent
  // nothing, as the service has no such message.
  expect(request).toHaveBeenCalledTimes(2);
});

test('a search asks for exactly what was typed', async () => {
  request.mockResolvedValue({
    results: [
      { id: 9, text: 'a&b' },
      { id: 8, text: null, author: 'Анна' },
    ],
  });
  expect(await searchInChat('7', '#a&b')).toEqual([
    { id: '9', text: 'a&b', author: null, createdAt: null },
    { id: '8', text: '', author: 'Анна', createdAt: null },
  ]);
  // Unencoded, `#` would end the address and `&` would start another parameter, so the service
  // would get an empty query.
  expect(sent()[0]?.[0]).toBe('GET /chats/7/messages/search?q=%23a%26b&limit=100');
});

test('only messages that the service knows are forwarded', async () => {
  vi.mocked(apiFetch).mockResolvedValue({ messages: [{ id: 12 }] });
  expect(await forwardMessages('7', ['5', 'pending-1'])).toMatchObject({ messages: [{ id: '12' }], chat: null });
  expect(JSON.parse(String(vi.mocked(apiFetch).mock.calls[0]?.[1]?.body))).toEqual({
    targetChatId: 7,
    messageIds: [5],
    hideSender: false,
  });
});

// Each row gives the message, the scope, the expected requests and the ids of the deleted files. A
// failed or pending message causes no request for the message, yet its file goes even with the
// scope `me`, since nobody else has received it.
test.each([
  ['for everybody: with its files', photo('5'), 'all', ['DELETE /messages/5?scope=all&cleanupMedia=1'], ['a5']],
  ['for oneself: the others keep the files', photo('5'), 'me', ['DELETE /messages/5?scope=me'], []],
  ['unsent: only its files exist', photo('5', { failed: true }), 'me', [], ['a5']],
  ['unsent: the service never saw it', photo('pending-1'), 'all', [], ['apending-1']],
] as const)('a deletion %s', async (_case, message, scope, calls, fileIds) => {
  await deleteMessageAndMedia('7', message, scope);
  expect(sent().map(([call]) => call)).toEqual(calls);
  expect(deletedFiles()).toEqual(fileIds);
});

test('files are deleted only with messages that were really deleted', async () => {
  // The service refuses message 2, so its file `a2` must stay. Message 1 is listed twice but asked
  // for and cleaned up once, and `pending-3` is left out of the request while its file is still
  // deleted.
  request.mockResolvedValue({ failed: [{ messageId: 2 }] });
  const messages = [photo('1'), photo('2'), photo('pending-3'), photo('1')];
  await deleteMessagesAndMediaBulk('7', messages);
  expect(sent()).toEqual([['POST /messages/delete-bulk', { chatId: '7', messageIds: ['1', '2'], scope: 'all' }]]);
  expect(deletedFiles()).toEqual(['a1', 'apending-3']);

  // This clears only the recorded calls; the reply that refuses message 2 stays in force.
  vi.clearAllMocks();
  await deleteMessagesAndMediaBulk('7', messages, 'me');
  expect(deletedFiles()).toEqual(['apending-3']);
  vi.clearAllMocks();
  // With no id left that the service knows, the result is an empty object and no request is made.
  expect(await deleteMessagesBulkRequest('7', ['pending-1'])).toEqual({});
  expect(request).not.toHaveBeenCalled();
});

test('a file is listed once, with the details of its attachment', () => {
  expect(getMessageMediaAttachments(photo('5'))).toMatchObject([{ attachmentId: 'a5', kind: 'photo' }]);
  const place = photo('6', { kind: 'location', attachments: [{ kind: 'location', url: 'https://maps.test' }] });
  // `photo` fills in `mediaUrl`, so it is removed to leave the place as the only attachment. A
  // place has no file to delete.
  expect(getMessageMediaAttachments({ ...place, mediaUrl: undefined })).toEqual([]);
});

test('others see that the user has read a chat only while the user allows it', async () => {
  // Without settings the read is silent, as it is when receipts are turned off. Settings that do
  // not mention receipts allow them.
  for (const settings of [null, {}, { extendedSettings: { readReceipts: false } }]) {
    useSettingsStore.getState().setSettings(settings as never);
    await markRead('7');
  }
  expect(sent().map(([, body]) => body)).toMatchObject([{ silent: true }, { silent: false }, { silent: true }]);
});

// A plain `id` counts as the file's id only if the address lies under `/media/attachments/`. An
// explicit `attachmentId`, also one inside `meta`, counts with any address here, and a number
// becomes text.
test.each([
  [{ kind: 'photo', url: '/media/attachments/5', id: '5' }, '5'],
  [{ kind: 'photo', url: '/other/5', id: '5' }, null],
  [{ kind: 'photo', url: '/other/5', meta: { attachmentId: 6 } }, '6'],
  [{ kind: 'photo', url: '/other/5', attachmentId: '7', meta: { media: true } }, '7'],
])('%j is deleted by the id %s', (attachment, id) => {
  expect(mediaAttachmentIdForDeletion(attachment)).toBe(id);
});

/**
 * Being a constant, this is set only after the tests above are registered, which is early enough
 * because their bodies run later.
 */
const deletedFiles = () => vi.mocked(apiFetch).mock.calls.map(([path]) => path.replace('/media/attachments/', ''));
