/*
 * Feeds hand-made payloads to the socket event handlers for messages and chats, then checks the
 * state of the real chat store. Only message recovery, requests over the socket and peer keys are
 * mocked. Before each test the store is reset to one private chat with id 7, and `putChat` adds or
 * changes others. The tests mostly run handlers one after another, because a later event builds on
 * the state that the earlier one left.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { socketApiRequest } from '../api/socket-request';
import { moment } from '../moment';
import type { Chat } from '../records/chat';
import { transformChat } from '../records/transform-chat';
import { decryptTextFromPeer } from '../secret/peer-keys';
import { useAuthStore } from '../stores/auth-store';
import { chatChanges, settleUnreadMark, useChatStore } from '../stores/chat-store';
import { inChatOrder } from './chat-event-queue';
import {
  handleChatBulk,
  handleChatRead,
  handleChatUpsert,
  handlePresenceOffline,
  handlePresenceOnline,
  handleUserUpdate,
} from './chat-events';
import { handleMessageDelete, handleMessageEdit, handleMessageNew, handlePollUpdate } from './message-events';
import { scheduleMessageRecovery } from './message-recovery';

vi.mock('./message-recovery', () => ({ scheduleMessageRecovery: vi.fn() }));
vi.mock('../api/socket-request', () => ({ socketApiRequest: vi.fn(async () => ({})) }));
vi.mock('../secret/peer-keys', () => ({ decryptTextFromPeer: vi.fn(), fetchPeerPublicKey: vi.fn(async () => 'key') }));

const ME = 1;
const ANNA = 3;
const store = () => useChatStore.getState();
/**
 * Looks the chat up anew at each call, so a result taken before an event can be compared with one
 * taken after it.
 */
const chat = (id = '7') => store().chats.find((entry) => entry.id === id);
const texts = (id?: string) => chat(id)?.messages?.map(({ text }) => text);

/**
 * `record` has the form the service uses and passes through `transformChat`; `fields` are laid
 * over the result in the form of the store. Without an id in `record`, chat 7 is meant.
 */
function putChat(record: Record<string, unknown>, fields: Partial<Chat> = {}): void {
  const known = transformChat({ id: 7, type: 'private', title: 'Анна', peer: { id: ANNA }, ...record });
  if (known) store().upsertChat({ ...known, ...fields });
}

/**
 * The id is also the second in the creation time, so among ids from 10 to 59 a larger one means a
 * later message.
 */
const message = (id: number, fields: Record<string, unknown> = {}) => ({
  message: { id, chatId: 7, senderId: ANNA, body: `текст ${id}`, createdAt: `2025-03-01T09:30:${id}.000Z`, ...fields },
});

beforeEach(() => {
  vi.clearAllMocks();
  useAuthStore.setState({ user: { id: String(ME) } as never });
  useChatStore.setState({ chats: [], activeChatId: null, seesNewMessages: true });
  putChat({});
});

test('an incoming message counts unread once, unless the user is looking at it', async () => {
  await handleMessageNew(message(11));
  // The same event again must neither raise the count nor add a second copy of the text.
  await handleMessageNew(message(11));
  expect(chat()).toMatchObject({ unread: 1, lastMessageId: '11' });
  expect(texts()).toEqual(['текст 11']);

  // The user's own message 12 adds nothing, and 13 arrives in the open chat, so the count stays at
  // 1 from message 11.
  await handleMessageNew(message(12, { senderId: ME }));
  store().setActiveChatId('7');
  await handleMessageNew(message(13));
  expect(chat()?.unread).toBe(1);
  // The chat is still the active one, but new messages are out of the user's sight, so message 29
  // counts.
  useChatStore.setState({ seesNewMessages: false });
  await handleMessageNew(message(29));
  expect(chat()?.unread).toBe(2);
  expect(scheduleMessageRecovery).toHaveBeenCalledWith('7');
});

test('a new chat arrives with its first message', async () => {
  // The record says 0 unread although it already names message 14 as its last; the arriving
  // message still has to make it 1.
  const group = { id: 8, type: 'group', title: 'Причал', unreadCount: 0, lastMessage: { id: 14, body: 'Привет' } };
  await handleMessageNew({ ...message(14, { chatId: 8, body: 'Привет' }), chat: group });
  expect(chat('8')).toMatchObject({ name: 'Причал', unread: 1, preview: 'Привет', lastMessageId: '14' });
  expect(texts('8')).toEqual(['Привет']);
  // Other messages came while the connection was lost.
  await handleMessageNew({ ...message(28, { chatId: 8 }), chat: { ...group, unreadCount: 6 } });
  // The count goes from 1 to 7 and not to 2, so the 6 in the record is taken into account.
  expect(chat('8')?.unread).toBe(7);
});

test.each([
  [true, 15],
  [false, 17],
])('a message brings back a chat that was just archived (muted: %s)', async (muted, id) => {
  putChat({ muted });
  store().archiveChat('7');
  // The user's own message leaves the chat archived; only the next one, from the other person,
  // brings it back.
  await handleMessageNew(message(id, { senderId: ME }));
  expect(chat()?.archived).toBe(true);
  await handleMessageNew(message(id + 1));
  expect(chat()).toMatchObject({ archived: false, muted, unread: 1 });
  // The service must hear of the change too. It gets the id as a number, while the store holds it
  // as text.
  expect(socketApiRequest).toHaveBeenCalledWith({
    method: 'PATCH',
    path: '/chats/bulk/archive',
    body: { chatIds: [7], action: 'unarchive' },
  });
});

test('a comment changes only the count of its post', async () => {
  await handleMessageNew(message(26));
  // The comment is stored beside its post, but the unread count and the last message remain those
  // of message 26.
  await handleMessageNew(message(27, { parentMessageId: 26, parentCommentCount: 4 }));
  expect(chat()).toMatchObject({ unread: 1, lastMessageId: '26', messages: [{ commentCount: 4 }, { id: '27' }] });
  handleMessageDelete(message(27, { parentMessageId: 26, parentCommentCount: 3 }));
  // `toMatchObject` also compares the length of arrays, so this proves that comment 27 is gone.
  expect(chat()).toMatchObject({ messages: [{ id: '26', commentCount: 3 }] });
});

test('an edit changes the loaded message or the row of the list, and never adds a message', async () => {
  await handleMessageNew(message(19));
  await handleMessageEdit(message(19, { body: 'иначе' }));
  // Message 5 was never loaded, so its edit must not put it into the list.
  await handleMessageEdit(message(5, { body: 'давнее' }));
  expect(texts()).toEqual(['иначе']);

  // Chat 9 knows message 20 only as the last message of its record. The edit changes the preview,
  // and the messages stay undefined, that is, not loaded.
  putChat({ id: 9, lastMessage: { id: 20, body: 'было' } });
  await handleMessageEdit(message(20, { chatId: 9, body: 'стало' }));
  expect([chat('9')?.preview, texts('9')]).toEqual(['стало', undefined]);
});

test('a message deleted while it is being decrypted does not come back', async () => {
  putChat({ type: 'secret' });
  let decrypt: (text: string) => void = () => undefined;
  // Keeps the decryption pending until the test calls `decrypt`, so that the deletion can arrive
  // in the middle of it.
  vi.mocked(decryptTextFromPeer).mockReturnValue(new Promise((resolve) => (decrypt = resolve)));
  const arrival = inChatOrder(handleMessageNew)(message(21, { body: 'E2EE:…' }));
  // Neither call is awaited here. The queue must hold the deletion back until the arrival is done;
  // if it ran at once, it would find no message, and the decrypted one would be stored afterwards.
  const deletion = inChatOrder(handleMessageDelete)(message(21));
  await vi.waitFor(() => expect(decryptTextFromPeer).toHaveBeenCalled());
  decrypt('тайна');
  await Promise.all([arrival, deletion]);
  expect(texts()).toEqual([]);
});

test("votes of other people keep the user's own choice, a vote on another device changes it", async () => {
  const poll = { id: 1, question: '?', options: [{ id: 1, text: 'да', votes: 0 }], myOptionIds: [1] };
  await handleMessageNew(message(23, { poll }));
  const options = [{ id: 1, text: 'да', votes: 5 }];
  // Without `myOptionIds` the event says nothing about the user's choice, so [1] stays while the
  // votes go from 0 to 5. The empty list in the next event does say something: the choice is
  // withdrawn.
  handlePollUpdate({ messageId: 23, poll: { ...poll, myOptionIds: undefined, options } });
  expect(chat()?.messages?.[0]?.poll).toMatchObject({ myOptionIds: [1], options: [{ votes: 5 }] });
  handlePollUpdate({ messageId: 23, poll: { ...poll, myOptionIds: [] } });
  expect(chat()?.messages?.[0]?.poll).toMatchObject({ myOptionIds: [], options: [{ votes: 0 }] });
});

test('reading by this user and reading by others are kept apart', async () => {
  await handleMessageNew(message(24));
  await handleMessageNew(message(25, { senderId: ME }));
  // Anna's reading marks the user's message 25 as read but leaves the unread count at 1. The event
  // after it names the user as the reader and clears that count.
  handleChatRead({ chatId: 7, userId: ANNA, messageId: 25 });
  expect(chat()).toMatchObject({ unread: 1, messages: [{}, { status: 'read' }] });
  handleChatRead({ chat_id: 7, user_id: ME, unreadCount: 0 });
  expect(chat()?.unread).toBe(0);
});

test('a mark as unread outlasts the news of an earlier reading, but not that of a later one', async () => {
  await handleMessageNew(message(24));
  store().markRead('7', 0, '24');
  store().markUnread('7');
  // This repeats the reading of message 24, which came before the mark, so the mark must survive
  // it.
  handleChatRead({ chatId: 7, userId: ME, messageId: 24, unreadCount: 0 });
  expect(chat()).toMatchObject({ unread: 1, manualUnread: true });
  // Another device has read a newer message.
  handleChatRead({ chatId: 7, userId: ME, messageId: 25, unreadCount: 0 });
  expect(chat()).toMatchObject({ unread: 0, manualUnread: undefined });
  // Another device has read the chat after the service had the mark.
  store().markUnread('7');
  // From here on the service counts as knowing the mark. A reading up to the same message 25 can
  // then only be later than the mark, and it clears it.
  settleUnreadMark('7');
  handleChatRead({ chatId: 7, userId: ME, messageId: 25, unreadCount: 0 });
  expect(chat()).toMatchObject({ unread: 0, manualUnread: undefined });
});

test("a changed profile shows in all private chats with the person and beside the person's messages", async () => {
  putChat({ id: 9, type: 'group', peer: undefined });
  await handleMessageNew(message(11, { chatId: 9, sender: { id: ANNA, username: 'Анна', avatar: '/old.png' } }));
  expect(chat('9')?.messages).toMatchObject([{ author: 'Анна', authorAvatar: expect.stringContaining('old.png') }]);
  // A second chat with the same person: the events name only the user, so both chat 7 and chat 8
  // have to change.
  putChat({ id: 8, type: 'secret', peer: { id: ANNA, presence: { online: true } } });
  handlePresenceOffline({ userId: ANNA, lastSeenAt: '2025-03-01T09:30:00.000Z' });
  handleUserUpdate({ userId: ANNA, name: 'Анна В.', login: 'anna_v', avatar: null, birthDate: '1994-08-03' });
  const person = { online: false, lastSeenAt: '2025-03-01T09:30:00.000Z', name: 'Анна В.', birthDate: '1994-08-03' };
  expect([chat(), chat('8')]).toMatchObject([person, { ...person, login: 'anna_v' }]);
  expect(chat('9')?.messages).toMatchObject([{ author: 'Анна В.', authorAvatar: undefined }]);
});

test('a renamed channel signs its earlier posts with the new name', async () => {
  putChat({ id: 9, type: 'channel', title: 'Мост', peer: undefined });
  await handleMessageNew(message(11, { chatId: 9, senderId: undefined, senderChannel: { id: 9, name: 'Мост' } }));
  await handleChatUpsert({ chat: { id: 9, type: 'channel', title: 'Берег' } });
  expect(chat('9')?.messages).toMatchObject([{ author: 'Берег' }]);
});

test("a private chat keeps its other person, a group takes the user's role from its members", async () => {
  // The record names the user as the other person. Those details are ignored, but `muted` from the
  // same record still applies.
  await handleChatUpsert({
    chat: { id: 7, type: 'private', title: 'Я', peer: { id: ME, username: 'Я' }, muted: true },
  });
  expect(chat()).toMatchObject({ peerId: String(ANNA), name: 'Анна', muted: true });
  // The bot has the same id as the user, so a search by id alone would give "admin". The role in
  // the list of members also wins over `myRole`.
  const members = [
    { id: ME, type: 'bot', role: 'admin' },
    { id: ME, role: 'member' },
  ];
  await handleChatUpsert({ chat: { id: 8, type: 'group', myRole: 'owner', members } });
  expect(chat('8')?.myRole).toBe('member');
});

test('changes to several chats on another device apply here too', async () => {
  putChat({ id: 8 });
  // The chats in `deletedChatIds` are removed even though the action is to archive.
  await handleChatBulk({ action: 'archive', updatedChatIds: [7], deletedChatIds: [8] });
  expect(store().chats).toMatchObject([{ id: '7', archived: true }]);
});

test('a record that was requested before an event does not undo it', async () => {
  // The moment has to be taken before the events, because only changes after it are laid over the
  // late record.
  const [askedAt, requested] = [moment(), chat()];
  await handleChatUpsert({ chat: { id: 7, type: 'private', pinned: true, unreadCount: 3 } });
  handlePresenceOnline({ userId: ANNA });
  // The pin and the presence come from the events, but the unread count is the 5 of the late
  // record, not the 3 of the event.
  const late = chatChanges.since('7', askedAt, { ...requested, unread: 5 } as Chat);
  expect(late).toMatchObject({ pinned: true, online: true, unread: 5 });
});

test.each([undefined, null, 'текст', {}, { message: {} }, { message: { id: 5 } }, { chatId: 7 }])(
  'an event without the necessary details (%j) changes nothing',
  async (payload) => {
    const before = store().chats;
    await Promise.all([handleMessageNew, handleMessageEdit, handleChatUpsert].map((handle) => handle(payload)));
    for (const handle of [handleMessageDelete, handlePollUpdate, handlePresenceOffline, handleUserUpdate])
      handle(payload);
    // Compares identity, so even replacing the list with an equal copy would fail.
    expect(store().chats).toBe(before);
  },
);
