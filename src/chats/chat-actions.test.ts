/*
 * Runs the actions of the chat list against the real chat store and toasts, with the requests to
 * the service and the confirmation dialog mocked. Most tests make a change, check that the store
 * shows it at once, then let the fake clock run and check the requests, the undoing of refused
 * changes and the toasts. The tests share the mocks, the store and the clock, which are set anew
 * before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { clearChatHistory, deleteChat, leaveChat } from '../core/api/chat-actions-api';
import { apiClient } from '../core/api/api-client';
import { getChatsHttp } from '../core/api/chats-api';
import { socketApiRequest } from '../core/api/socket-request';
import { moment } from '../core/moment';
import type { Chat } from '../core/records/chat';
import type { Message } from '../core/records/message';
import { findChat, useChatStore, withChangesSince } from '../core/stores/chat-store';
import { pause } from '../platform/browser/pause';
import { askToConfirm } from '../ui/layers/confirm-action';
import { useInAppToasts } from '../ui/layers/in-app-toast';
import {
  archiveSelectedChats,
  markChatUnreadFromList,
  muteChatFromList,
  setChatMuted,
  toggleChatArchived,
  toggleChatPinned,
} from './chat-actions';
import {
  clearHistory,
  clearSavedMessagesHistory,
  confirmAndDeleteChat,
  confirmBulkDelete,
  deleteOrLeaveChat,
  deleteSelectedChats,
} from './chat-removal';

vi.mock('../core/api/api-client', () => ({ apiClient: { get: vi.fn() } }));
// Mocked without a factory, the functions of these modules return undefined until a test gives
// them an answer. Code that awaits them goes on as after a success.
vi.mock('../core/api/socket-request');
vi.mock('../core/api/chat-actions-api');
vi.mock('../ui/layers/confirm-action');

/** Each test lives a day after the one before, so that its changes are settled. */
let now = Date.parse('2025-03-01T10:00:00.000Z');
const request = vi.mocked(socketApiRequest);
/**
 * The flags that a test chat starts with, and also what has to be left after a refused change is
 * undone.
 */
const UNMARKED = { pinned: false, pinnedAt: null, archived: false, muted: false };
const chat = (id: string, fields: Partial<Chat> = {}) =>
  ({ id, kind: 'dm', name: `Чат ${id}`, preview: 'Привет', unread: 0, ...UNMARKED, ...fields }) as Chat;
/**
 * Reads the store at each call. A record taken before a change still has the old flags, so
 * toggling it twice would ask for the same value twice.
 */
const known = (id: string) => findChat(id) as Chat;
const listed = () => useChatStore.getState().chats.map(({ id }) => id);
const sent = () => request.mock.calls.map(([{ method, path, body }]) => [`${method} ${path}`, body]);
const toasts = () => useInAppToasts.getState().toasts.map(({ title, body }) => `${title}: ${body}`);

beforeEach(() => {
  // Also drops answers given with the `Once` methods that a test did not use up, which would
  // otherwise reach the next one.
  vi.resetAllMocks();
  vi.useFakeTimers({ now });
  // Raised after its use, so the first test runs at 10:00 UTC on 1 March. The mute time it expects
  // depends on that.
  now += 24 * 60 * 60_000;
  // A bare EventTarget is enough to listen for `pagehide` and to send it. With a new one for each
  // test, listeners from earlier tests hear nothing.
  vi.stubGlobal('window', new EventTarget());
  useInAppToasts.setState({ toasts: [] });
  const { setChats } = useChatStore.getState();
  useChatStore.setState({ chats: [] });
  // Chat 2 is a group with the user as a plain member, so removing it means leaving it. The id of
  // the last chat is not a number, and the service does not know it.
  setChats([chat('1'), chat('2', { kind: 'group', myRole: 'member' }), chat('3'), chat('saved:pending')]);
});

test('every change shows at once and is sent to the service, those of one chat after each other', async () => {
  toggleChatPinned(known('1'));
  // 480 minutes after 10:00 is 18:00, the `value` in the request. With 0 minutes the request has
  // no `value`.
  muteChatFromList('1', 480);
  muteChatFromList('1', 0);
  setChatMuted('1', false);
  toggleChatArchived(known('1'));
  markChatUnreadFromList('3');
  // Checked before any timer runs, so the changes cannot have waited for the service.
  expect(known('1')).toMatchObject({ pinned: true, muted: false, archived: true });
  expect(known('3')).toMatchObject({ unread: 1, manualUnread: true });
  await vi.runAllTimersAsync();
  // Chat 3 was changed last, but its request goes out second: it has nothing to wait for, while
  // the later ones of chat 1 queue behind the first.
  expect(sent()).toEqual([
    ['PATCH /chats/1', { pinned: true }],
    ['PATCH /chats/3', { markUnread: true }],
    ['POST /chats/bulk', { chatIds: [1], action: 'mute', value: '2025-03-01T18:00:00.000Z' }],
    ['POST /chats/bulk', { chatIds: [1], action: 'mute' }],
    ['POST /chats/bulk', { chatIds: [1], action: 'unmute' }],
    ['POST /chats/bulk', { chatIds: [1], action: 'archive' }],
  ]);
});

test('a change waits for the answer to the one before it, unless the page closes', async () => {
  const answers: (() => void)[] = [];
  // Each request stays open until the test calls its entry in `answers`.
  request.mockImplementation(() => new Promise((resolve) => answers.push(() => resolve({}))));
  // Each turn reads the chat again, so the wanted values are true, false, true, false.
  for (let count = 0; count < 4; count += 1) toggleChatPinned(known('1'));
  await vi.runAllTimersAsync();
  expect(sent()).toEqual([['PATCH /chats/1', { pinned: true }]]);
  answers[0]?.();
  await vi.runAllTimersAsync();
  expect(sent()).toHaveLength(2);
  // The third and fourth changes leave now, although the second has no answer yet.
  window.dispatchEvent(new Event('pagehide'));
  await vi.runAllTimersAsync();
  expect(sent().map(([, body]) => body)).toEqual([true, false, true, false].map((pinned) => ({ pinned })));
  // Ends the requests still open, so that none hangs over into the next test. Answering the first
  // one again has no effect.
  for (const answer of answers) answer();
  await vi.runAllTimersAsync();
});

test('a refused change is undone', async () => {
  request.mockRejectedValue(new Error('Нельзя'));
  toggleChatPinned(known('1'));
  setChatMuted('1', true);
  archiveSelectedChats([known('1'), known('2')]);
  expect(known('1')).toMatchObject({ pinned: true, muted: true, archived: true });
  await vi.runAllTimersAsync();
  expect(known('1')).toMatchObject({ pinned: false, muted: false, archived: false });
  expect(known('2')).toMatchObject({ archived: false });
  // One toast for each refused action: the archiving of two chats fails as one request and names
  // both.
  expect(toasts()).toEqual([
    'Не удалось закрепить: Чат 1: Нельзя',
    'Не удалось отключить уведомления: Чат 1: Нельзя',
    'Не удалось убрать в архив: Чат 1, Чат 2: Нельзя',
  ]);
});

test('of two quick changes the refused one disappears, and the other stays', async () => {
  const [first, second] = [known('1'), known('2')];
  // The pinning is refused and the unpinning after it accepted, so chat 1 has to end unpinned.
  request.mockRejectedValueOnce(new Error('Нельзя')).mockResolvedValueOnce({});
  toggleChatPinned(first);
  toggleChatPinned(known('1'));
  await vi.runAllTimersAsync();
  request.mockRejectedValueOnce(new Error('Нельзя')).mockResolvedValueOnce({});
  // Here the two changes concern different flags: undoing the refused mute must leave the chat
  // archived.
  setChatMuted('2', true);
  toggleChatArchived(second);
  await vi.runAllTimersAsync();
  expect([known('1'), known('2')]).toMatchObject([UNMARKED, { ...UNMARKED, archived: true }]);
});

test('a list that was asked for before a change comes too late to undo it', async () => {
  const old = [chat('1'), chat('2', { kind: 'group' }), chat('3')];
  // The form in which the service sends chats: a numeric id, and `private` for what the store
  // calls `dm`.
  const records = old.map(({ id, kind }) => ({ id: Number(id), type: kind === 'dm' ? 'private' : kind }));
  // Both lists are requested before the changes and arrive after 1 and 3 seconds. The deletion
  // takes 2 seconds, so one list comes while it is running and the other after it has ended.
  const lists = [1000, 3000].map((delayMs) => {
    vi.mocked(apiClient.get).mockImplementationOnce(
      () => new Promise((resolve) => setTimeout(resolve, delayMs, { data: { chats: records } })),
    );
    return getChatsHttp().then(useChatStore.getState().setChats);
  });
  vi.mocked(deleteChat).mockImplementation(() => pause(2000));
  void deleteOrLeaveChat(known('1'));
  useChatStore.getState().removeChat('3'); // On another device.
  setChatMuted('2', true);
  for (const list of lists) {
    await vi.advanceTimersByTimeAsync(2000);
    await list;
    // Chats 1 and 3 are in both lists and still stay away. The pending chat is in neither, yet it
    // is kept.
    expect(listed()).toEqual(['saved:pending', '2']);
    expect(known('2')).toMatchObject({ muted: true });
  }
});

test('chats that the service does not know cause no requests', async () => {
  toggleChatPinned(known('saved:pending'));
  setChatMuted('saved:pending', true);
  archiveSelectedChats([known('saved:pending')]);
  await deleteOrLeaveChat(known('saved:pending'));
  expect(request).not.toHaveBeenCalled();
  expect(deleteChat).not.toHaveBeenCalled();
  // The pending chat is still removed from the list, only without a request.
  expect(listed()).toEqual(['1', '2', '3']);
});

test('removing several chats restores the refused ones and names them, and skips those already gone', async () => {
  vi.mocked(leaveChat).mockRejectedValueOnce(new Error('Нельзя'));
  const onRemoved = vi.fn();
  // The id `gone` is not in the store. It must cause neither a request nor a toast, nor a call of
  // `onRemoved`.
  await deleteSelectedChats(['1', '2', 'gone', '3'], onRemoved);
  expect(listed()).toEqual(['2', 'saved:pending']);
  expect(toasts()).toEqual(['Не удалось удалить: Чат 2: Нельзя']);
  expect(vi.mocked(deleteChat).mock.calls).toEqual([['1'], ['3']]);
  expect(onRemoved.mock.calls).toEqual([['1'], ['3']]);
});

test('when saved messages cannot be cleared, they return and the user is told', async () => {
  const messages = [{ id: '5', from: 'me', kind: 'text', text: 'Код от подъезда' }] as Message[];
  useChatStore.getState().setChats([chat('1', { saved: true, messages, lastMessageId: '5' })]);
  vi.mocked(clearChatHistory).mockRejectedValueOnce(new Error('Нельзя'));
  // Stands for the moment when an older page of messages was requested. After the failed clearing,
  // nothing may be taken out of that page.
  const askedAt = moment();
  const clearing = clearSavedMessagesHistory(known('1'));
  expect(known('1').messages).toEqual([]);
  await clearing;
  expect(known('1')).toMatchObject({ messages });
  // A page that was requested before comes last.
  expect(withChangesSince(askedAt, messages)).toEqual(messages);
  expect(toasts()).toEqual(['Не удалось очистить историю: Нельзя']);
});

test.each([
  ['the user clears it', () => clearHistory('1')],
  ['the saved messages are cleared', () => clearSavedMessagesHistory(known('1'))],
])('what comes while a history is being cleared stays: %s', async (_case, clear) => {
  const message = (id: string) => ({ id, from: 'me', kind: 'text', text: id }) as Message;
  useChatStore.getState().setChats([chat('1', { messages: [message('5')], lastMessageId: '5' })]);
  const { addMessage, prependMessages } = useChatStore.getState();
  // Both arrive while the request is running: 6 is a new message, 4 belongs to an older page. Only
  // 6 may stay, since 4 is part of the history being cleared.
  vi.mocked(clearChatHistory).mockImplementationOnce(async () => {
    addMessage('1', message('6'));
    prependMessages('1', [message('4')]);
  });
  await clear();
  expect(known('1')).toMatchObject({ messages: [{ id: '6' }], lastMessageId: '6' });
});

test('the question before a chat is deleted says which of two namesakes is meant', async () => {
  const named = (id: string, name: string, login: string) => chat(id, { name, login, peerId: id });
  const chats = [named('4', 'Тёма', 'tema'), named('5', 'Тёма', 'tema_2'), named('6', 'Вера', 'vera')];
  useChatStore.getState().setChats(chats);
  await confirmAndDeleteChat(known('5'));
  // A copy with another kind, so the question has to go by the chat it is given. The login and the
  // note on the secret chat appear together.
  await confirmAndDeleteChat({ ...known('4'), kind: 'secret' });
  await confirmAndDeleteChat(known('6'));
  await confirmBulkDelete(['5', '6'], () => {});
  // The question about several chats has no subject, so its message is compared instead. "Вера"
  // has no namesake and is named without a login.
  expect(vi.mocked(askToConfirm).mock.calls.map(([{ subject, message }]) => subject ?? message)).toEqual([
    'Тёма (@tema_2)',
    'Тёма (@tema) (секретный чат)',
    'Вера',
    'Будут удалены у всех участников: «Тёма (@tema_2)», «Вера». Действие нельзя отменить.',
  ]);
});
