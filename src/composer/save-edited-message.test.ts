/*
 * Tests how an edited message reaches a service that may refuse, fail or stay silent. The service
 * is played by `change`, which receives the edits, and by a stubbed `apiFetch`, which reads the
 * message back; both work on `stored`. A test scripts the trouble in `faults`, edits, and moves
 * the fake clock on. It then compares what the service has, what the chat shows and what
 * `findEdit` still keeps.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { apiFetch } from '../core/api/api-fetch';
import { ApiError } from '../core/api/api-errors';
import { socketApiRequest } from '../core/api/socket-request';
import type { Chat } from '../core/records/chat';
import type { User } from '../core/records/user';
import { transformMessage } from '../core/records/transform-message';
import { useAuthStore } from '../core/stores/auth-store';
import { findMessage, messageChanges, messagesOf, useChatStore } from '../core/stores/chat-store';
import { removeWhile } from '../core/stores/remove-while';
import { findEdit } from '../message/unsaved-edits';
import { pause } from '../platform/browser/pause';
import { stubLocalStorage } from '../platform/testing/memory-local-storage';
import { useDraftsStore } from './drafts-store';
import { restoreEdits } from './left-edits';
import { saveEditedMessage } from './save-edited-message';

vi.mock('../core/api/socket-request', () => ({ socketApiRequest: vi.fn() }));
vi.mock('../core/api/api-fetch', () => ({ apiFetch: vi.fn() }));
vi.mock('../core/realtime/chat-list-loader', () => ({ freshChats: async () => {}, onChatsLoaded: vi.fn() }));

/**
 * The short time is enough for an answer but not for a repeated request. The long one leaves room
 * for the repeats.
 */
const SHORT_MS = 100;
const LONG_MS = 30_000;

/** The text of the only message on the service. */
let stored: string;
let requests: string[];
/** What becomes of the next requests for a change. Without an entry, the service accepts them. */
let faults: ('refused' | 'unanswered' | 'lost' | 'in trouble')[];

const record = () => ({ id: 5, chatId: 7, senderId: 1, body: stored, createdAt: '2025-03-01T10:00:00.000Z' });

/**
 * Plays one request. 'refused' and 'in trouble' fail with a status and store nothing. 'lost' and
 * 'unanswered' both end in a timeout, but only 'unanswered' has stored the text, and the sender
 * cannot tell them apart.
 */
async function change(text: string): Promise<unknown> {
  // Noted before any fault, so `requests` also counts the attempts that fail.
  requests.push(text);
  const fault = faults.shift();
  if (fault === 'refused') throw new ApiError('Нельзя', 403);
  if (fault === 'in trouble') throw new ApiError('', 503);
  if (fault !== 'lost') stored = text;
  if (fault) throw new Error('timeout');
  return { message: record() };
}

const shown = () => findMessage('7', '5')?.text;

/**
 * Does not wait for the saving, so that a test can make further edits or move the clock while a
 * request is open.
 */
function edit(text: string): void {
  const message = findMessage('7', '5');
  if (message) void saveEditedMessage('7', message, text);
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  stubLocalStorage();
  [stored, requests, faults] = ['в семь', [], []];
  vi.mocked(socketApiRequest).mockImplementation(({ body }) => change(String(body?.body)));
  // Calls `record` at each request, so a reader gets the text that is stored at that moment.
  vi.mocked(apiFetch).mockImplementation(async () => ({ messages: [record()] }) as never);
  useAuthStore.setState({ user: { id: '1' } as User });
  const messages = [transformMessage(record(), '1')];
  useChatStore.setState({ chats: [{ id: '7', kind: 'dm', name: '', unread: 0, messages } as unknown as Chat] });
  // Vitest runs the returned function after each test.
  return () => vi.useRealTimers();
});

test.each([
  ['the replaced text', 'в семь', ['в восемь', 'в восемь'], 'в восемь'],
  ['the new text, because only the answer was lost', 'в восемь', ['в восемь'], 'в восемь'],
  ['what another device has written since', 'в шесть', ['в восемь'], 'в шесть'],
])('an edit without an answer, when the service has %s', async (_name, meanwhile, sent, result) => {
  faults = ['lost'];
  edit('в восемь');
  await vi.advanceTimersByTimeAsync(SHORT_MS);
  // Sets what the service has before the edit is tried again. With the old text 'в семь' the edit
  // is sent a second time, with 'в восемь' it counts as done, and 'в шесть' from another device is
  // not overwritten.
  stored = meanwhile;
  expect(shown()).toBe('в восемь');
  await vi.advanceTimersByTimeAsync(LONG_MS);
  expect(requests).toEqual(sent);
  expect([stored, shown()]).toEqual([result, result]);
  // What was not taken returns when the message is edited again.
  expect(findEdit('5')?.begun).toBe(result === 'в восемь' ? undefined : 'в восемь');
  // In none of the three cases is an edit still waiting to be sent.
  expect(findEdit('5')?.sent).toBeUndefined();
});

test('of several edits only the last is sent once the first has an answer, or will have none', async () => {
  // The first fault meets 'в восемь', which is stored without an answer. 'в девять' is replaced
  // while it waits and is never sent. 'в десять' meets the second fault and is accepted when
  // repeated, which makes three requests.
  faults = ['unanswered', 'in trouble'];
  for (const text of ['в восемь', 'в девять', 'в десять']) edit(text);
  await vi.advanceTimersByTimeAsync(LONG_MS);
  expect(requests).toEqual(['в восемь', 'в десять', 'в десять']);
  expect([stored, shown(), findEdit('5')]).toEqual(['в десять', 'в десять', undefined]);
});

test.each([
  ['the comments on the post have it', '/messages/3/comments'],
  ['nothing that the user may read has it', '/nowhere'],
])('a comment is corrected again after a lost answer, if %s', async (_name, place) => {
  // Only paths that begin with `place` find the comment; others answer 404. In the second case the
  // message cannot be read back, and the later edit must be sent all the same.
  vi.mocked(apiFetch).mockImplementation(async (path) => {
    if (path.startsWith(place)) return { messages: [{ ...record(), parentMessageId: 3 }] } as never;
    throw new ApiError('Сообщение не найдено', 404);
  });
  // Makes the message a comment on post 3.
  useChatStore.getState().patchMessage('7', '5', { parentMessageId: '3' });
  faults = ['lost'];
  for (const text of ['в восемь', 'в девять']) edit(text);
  await vi.advanceTimersByTimeAsync(LONG_MS);
  expect([stored, shown(), findEdit('5')]).toEqual(['в девять', 'в девять', undefined]);
});

test('a begun edit becomes a draft if its message was deleted while no page was open', async () => {
  // Stands for an edit that an earlier page left behind, so it must be stored before
  // `restoreEdits` runs.
  localStorage.setItem('chat-edit-1:5', JSON.stringify({ chatId: '7', message: { id: '5' }, begun: 'в восемь' }));
  vi.mocked(apiFetch).mockRejectedValue(new ApiError('Сообщение не найдено', 404));
  restoreEdits();
  await vi.advanceTimersByTimeAsync(SHORT_MS);
  expect(useDraftsStore.getState().drafts['7']).toBe('в восемь');
  expect([findEdit('5'), localStorage.getItem('chat-edit-1:5')]).toEqual([undefined, null]);
});

test('a refused edit leaves the chat as the service has it, and nothing else about the message waits for one that is repeated', async () => {
  faults = ['refused'];
  edit('в восемь');
  await vi.advanceTimersByTimeAsync(SHORT_MS);
  expect([shown(), findEdit('5')?.begun]).toEqual(['в семь', 'в восемь']);

  // More faults than the repeats can use up in this time, so the edit stays unconfirmed to the
  // end.
  faults = Array.from({ length: 99 }, () => 'in trouble');
  edit('в девять');
  await vi.advanceTimersByTimeAsync(LONG_MS);
  const reaction = vi.fn(async () => {});
  // Asks for a turn on the same message. If the repeated edit held its turn between attempts,
  // `reaction` would not run.
  void messageChanges.takeTurn(['5'], reaction);
  await vi.advanceTimersByTimeAsync(SHORT_MS);
  expect(reaction).toHaveBeenCalled();
  expect([shown(), findEdit('5')?.sent?.text]).toEqual(['в девять', 'в девять']);
});

test('an edit goes with its message when the user deletes it, and comes back if the service keeps the message', async () => {
  restoreEdits(); // With this, the page also follows deletions.
  // The first attempt fails, so the edit is still waiting when the message is deleted.
  faults = ['in trouble'];
  edit('в восемь');
  await vi.advanceTimersByTimeAsync(SHORT_MS);
  const remove = async () => {
    await pause(SHORT_MS);
    throw new ApiError('Нельзя', 403);
  };
  // The refusal is expected here. Without the `catch` it would be an unhandled rejection.
  removeWhile('7', messagesOf('7'), remove).catch(() => {});
  // Checked before the clock moves, so the message and its edit must vanish before the service has
  // answered.
  expect([shown(), findEdit('5')]).toEqual([undefined, undefined]);
  await vi.advanceTimersByTimeAsync(LONG_MS);
  // The refused deletion brings both back. `faults` is empty by now, so the next attempt is
  // accepted.
  expect([stored, shown(), findEdit('5')]).toEqual(['в восемь', 'в восемь', undefined]);
});
