/*
 * Checks that a deletion takes messages out of the chat store at once and puts back those that the
 * service keeps. The requests, the live position and the toast are mocks, while the chat store and
 * the deletion code are real, so the tests see how the two work together. A test fills chat "1"
 * through `open`, sets the answer of a request mock, runs a deletion and reads the store again.
 * The request mocks and the toast are reset before each test, because they are shared by the whole
 * module.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '../core/api/api-errors';
import { deleteMessageAndMedia, deleteMessagesAndMediaBulk } from '../core/api/message-deletion';
import { moment } from '../core/moment';
import type { Chat } from '../core/records/chat';
import type { Message } from '../core/records/message';
import { findChat, patchChat, useChatStore, withChangesSince } from '../core/stores/chat-store';
import { stopLiveLocation } from '../location/live-location';
import { pause } from '../platform/browser/pause';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { deleteConversationMessage, deleteMessagesBulk } from './delete-messages';

// Vitest moves these calls above the imports, so the deletion code already receives the mocks when
// it loads.
vi.mock('../core/api/message-deletion', () => ({
  deleteMessageAndMedia: vi.fn(),
  deleteMessagesAndMediaBulk: vi.fn(),
}));
// The mock has to return a promise, because `stopSharing` calls `catch` on the result.
vi.mock('../location/live-location', () => ({ stopLiveLocation: vi.fn(async () => {}) }));
vi.mock('../ui/layers/in-app-toast', () => ({ showInAppToast: vi.fn() }));

const requestOne = vi.mocked(deleteMessageAndMedia);
const requestBulk = vi.mocked(deleteMessagesAndMediaBulk);
const toast = vi.mocked(showInAppToast);

const message = (id: string, from: 'me' | 'them', fields: Partial<Message> = {}): Message => ({
  id,
  from,
  kind: 'text',
  text: id,
  time: '',
  ...fields,
});
const pin = (id: string) => ({ id }) as NonNullable<Chat['pinnedMessages']>[number];
/**
 * Joins the ids in their stored order, so that one comparison checks both which messages are left
 * and where they stand.
 */
const ids = () =>
  findChat('1')
    ?.messages?.map(({ id }) => id)
    .join(' ');

/**
 * Replaces the whole list of chats, so nothing stays from the test before. Returns the given
 * messages for destructuring.
 */
function open(kind: Chat['kind'], messages: Message[], fields: Partial<Chat> = {}): Message[] {
  useChatStore.setState({ chats: [{ id: '1', kind, name: 'Чат', messages, ...fields } as Chat] });
  return messages;
}

beforeEach(() => {
  vi.stubGlobal('window', new EventTarget());
  // The reset also drops one-time answers that were not used. An empty reply names no kept
  // messages and no comment count, so it stands for a plain success.
  requestOne.mockReset().mockResolvedValue({});
  requestBulk.mockReset().mockResolvedValue({});
  toast.mockReset();
});

test('a message comes back when the service refuses to delete it, and stays away when it is already gone', async () => {
  const [, second] = open('dm', [message('10', 'me'), message('11', 'them'), message('12', 'me')], {
    pinnedMessages: [pin('10'), pin('11'), pin('12')],
  });
  if (!second) throw new Error('No message');
  requestOne.mockRejectedValueOnce(new ApiError('Нельзя', 403));
  // Not awaited yet, so that the next line can see the store while the request is still open.
  const deletion = deleteConversationMessage('1', second, 'all');
  expect(ids()).toBe('10 12');
  // Meanwhile, another message is pinned. The latest pin comes first.
  patchChat('1', { pinnedMessages: [pin('13'), pin('10'), pin('12')] });
  await deletion;
  expect(ids()).toBe('10 11 12');
  // Message 11 regains its place between 10 and 12, and the newer pin 13 stays first. Restoring
  // the old list as a whole would lose 13.
  expect(findChat('1')?.pinnedMessages?.map(({ id }) => id)).toEqual(['13', '10', '11', '12']);
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: 'Чат', body: 'Нельзя' }));

  // Both the status 404 and this wording are needed for `acceptGone` to turn the error into a
  // success.
  requestOne.mockRejectedValueOnce(new ApiError('Сообщение не найдено', 404));
  await deleteConversationMessage('1', second, 'all');
  expect(ids()).toBe('10 12');
  // The one call is from the refusal above, so the second deletion has shown nothing.
  expect(toast).toHaveBeenCalledOnce();
});

test('a page that arrives during a slow deletion does not bring the message back', async () => {
  const [first, second] = open('dm', [message('40', 'me'), message('41', 'me')]);
  if (!first || !second) throw new Error('No message');
  requestOne.mockImplementationOnce(() => pause(20));
  const deletion = deleteConversationMessage('1', second, 'all');
  // This page still contains 41, like an answer that the service prepared before the deletion.
  useChatStore.getState().replaceLatestMessages('1', [first, second]);
  expect(ids()).toBe('40');
  await deletion;
  expect(ids()).toBe('40');
});

test('a page that was asked for before a refused deletion still holds the kept messages', async () => {
  // Must be taken before the deletions, since only changes after this moment are applied to the
  // old page.
  const askedAt = moment();
  const all = open('dm', [message('50', 'me'), message('51', 'me'), message('52', 'me')]);
  requestBulk.mockResolvedValueOnce({ failed: [{ messageId: 51 }] });
  await deleteMessagesBulk('1', all.slice(0, 2), 'all');
  requestOne.mockRejectedValueOnce(new ApiError('Нельзя', 403));
  await deleteConversationMessage('1', all[2] as Message, 'all');
  // 50 is deleted, 51 is named in `failed`, and 52 is refused with a 403. The page therefore loses
  // only 50.
  expect(withChangesSince(askedAt, all).map(({ id }) => id)).toEqual(['51', '52']);
});

// The post starts with 5 comments. With "all", the count drops to 4 at once, and a refusal raises
// it to 5 again. With "me", it stays 5 although the reply says 4, because the others still see the
// comment.
test.each([
  ['all', undefined, 4],
  ['all', new ApiError('Нельзя', 403), 5],
  ['me', undefined, 5],
] as const)('a comment deleted for "%s" counts as the service says (%s)', async (scope, refusal, count) => {
  const comment = message('20', 'me', { parentMessageId: '10' });
  open('channel', [message('10', 'them', { commentCount: 5 }), comment]);
  if (refusal) requestOne.mockRejectedValueOnce(refusal);
  else
    requestOne.mockResolvedValueOnce({
      message: { parentMessageId: 10, parentCommentCount: 4, deletedForMe: scope === 'me' },
    });
  await deleteConversationMessage('1', comment, scope);
  expect(findChat('1')?.messages?.[0]?.commentCount).toBe(count);
});

test('comments of others under a post are not deleted', async () => {
  const comment = message('20', 'them', { parentMessageId: '10' });
  // Even the owner's role does not help: `isForeignComment` stops a single deletion early and
  // leaves the bulk deletion with an empty list, so neither sends a request.
  open('channel', [message('10', 'them'), comment], { myRole: 'owner' });
  await deleteConversationMessage('1', comment, 'all');
  await deleteMessagesBulk('1', [comment], 'all');
  expect(ids()).toBe('10 20');
  expect(requestOne).not.toHaveBeenCalled();
  expect(requestBulk).not.toHaveBeenCalled();
});

test('in a mixed selection, only the messages that the service has kept come back', async () => {
  const all = open('group', [message('10', 'me'), message('11', 'them'), message('12', 'me'), message('13', 'them')]);
  // The request for everybody keeps only 12, and the request for the user alone fails as a whole.
  // So 11, 12 and 13 come back, and 10 is gone.
  requestBulk.mockImplementation((_chatId, _part, scope) =>
    scope === 'me' ? Promise.reject(new ApiError('Сбой', 500)) : Promise.resolve({ failed: [{ messageId: 12 }] }),
  );
  await deleteMessagesBulk('1', all, 'all');
  expect(requestBulk.mock.calls.map(([, part, scope]) => [scope, ...part.map(({ id }) => id)])).toEqual([
    ['all', '10', '12'],
    ['me', '11', '13'],
  ]);
  expect(ids()).toBe('11 12 13');
  // The count covers only messages named in a reply, here 12. A request that failed as a whole
  // adds its own error text instead.
  expect(toast.mock.calls.map(([{ body }]) => body)).toEqual(['Не удалось удалить сообщений: 1', 'Сбой']);
});

test('deleting the card of a shared position stops the sharing, even if others keep the card', async () => {
  vi.stubGlobal('window', new EventTarget());
  // Both cards carry the same share, so only the sender can decide which of them stops it.
  const location = { lat: 1, lng: 2, live: true, shareId: 'a' };
  const [own, theirs] = open('dm', [message('10', 'me', { location }), message('11', 'them', { location })]);
  if (!own || !theirs) throw new Error('No message');
  await Promise.all([own, theirs].map((card) => deleteConversationMessage('1', card, 'me')));
  // The deletion does not wait for the sharing to stop, and the module for it is imported on
  // demand, so the call may come later.
  await vi.waitFor(() => expect(stopLiveLocation).toHaveBeenCalledExactlyOnceWith('1', 'a'));
});
