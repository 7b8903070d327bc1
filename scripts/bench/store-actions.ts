/** Measures the actions of the chat store with a long chat and a long list. Runs in a page; see `bench-store.ts`. */

import type { Chat } from '../../src/core/records/chat';
import type { Message } from '../../src/core/records/message';
import { transformChat } from '../../src/core/records/transform-chat';
import { transformMessage } from '../../src/core/records/transform-message';
import { useChatStore } from '../../src/core/stores/chat-store';

const CHATS = 5000;
const MESSAGES = 10_000;
const PAGE = 50;
const RUNS = 40;
const USER_ID = '7';
const START = Date.UTC(2025, 0, 1);

/**
 * Id of the chat with the long history. It is a string as in the store; serverChat turns it back
 * into a number.
 */
const BUSY = '1';

/**
 * Each id lies one minute after the previous one, so ids and times have the same order, even below
 * zero. Message 9 is from user 7; message 10 is from user 8 and has a reaction.
 */
const serverMessage = (id: number) => ({
  id,
  senderId: id % 3 ? 8 : 7,
  sender: { username: 'Анна', login: 'anna' },
  body: `Сообщение ${id}`,
  status: 'delivered',
  createdAt: new Date(START + id * 60_000).toISOString(),
  reactions: id % 10 ? [] : [{ reaction: 'like', count: 1, userIds: [8] }],
});
const message = (id: number): Message => transformMessage(serverMessage(id), USER_ID);
const messages = (from: number, count: number): Message[] =>
  Array.from({ length: count }, (_, index) => message(from + index));

const serverChat = (id: number) => ({
  id,
  type: 'dm',
  peer: { id: id + 100, username: `Человек ${id}`, login: `person${id}`, statuses: ['verified'] },
  unreadCount: id % 4,
  lastMessage: serverMessage(id === Number(BUSY) ? MESSAGES : id),
  members: [
    { id: 7, username: 'Я' },
    { id: id + 100, username: `Человек ${id}` },
  ],
});
const chatList = (): Chat[] =>
  Array.from({ length: CHATS }, (_, index) => transformChat(serverChat(index + 1))).filter((chat) => chat !== null);

/**
 * Serves only for its actions. The records in this snapshot go stale with the first change, so
 * busyChat reads the state anew.
 */
const store = useChatStore.getState();
const busyChat = () => useChatStore.getState().chats.find(({ id }) => id === BUSY);

/** Each run has its own input, which is created before the measurement. */
interface Case<Input> {
  name: string;
  prepare: (run: number) => Input;
  act: (input: Input) => void;
}

/**
 * Checks that `act` accepts what `prepare` returns, then hides the type, so that cases with
 * different inputs fit in one array.
 */
const define = <Input>(entry: Case<Input>): Case<unknown> => entry as Case<unknown>;

const newest = (run: number) => MESSAGES + 1 + run;

const cases = [
  define({ name: 'setChats, all alike', prepare: chatList, act: store.setChats }),
  define({
    name: 'setChats, each changed',
    // Another number in every run, so no chat equals the one from the run before.
    prepare: (run) => chatList().map((chat) => ({ ...chat, subscribers: run })),
    act: store.setChats,
  }),
  define({
    name: 'upsertChat',
    prepare: (run) => ({ ...(busyChat() as Chat), unread: run + 1 }),
    act: store.upsertChat,
  }),
  define({ name: 'addMessage', prepare: (run) => message(newest(run)), act: (next) => store.addMessage(BUSY, next) }),
  define({
    name: 'addMessage, an older one',
    prepare: (run) => message(5000 + run),
    act: (next) => store.addMessage(BUSY, next),
  }),
  define({
    name: 'replaceMessage',
    // Adds the pending message outside the measured time. Ids from 20,000 are not in the chat yet.
    prepare: (run) => {
      const id = `pending-${run}`;
      const sent = { ...message(20_000 + run), clientId: id };
      store.addMessage(BUSY, { ...sent, id, pending: true, status: 'pending' });
      return { id, sent };
    },
    act: ({ id, sent }) => store.replaceMessage(BUSY, id, sent),
  }),
  define({
    name: 'patchMessage',
    prepare: (run) => ({ views: run + 1 }),
    act: (fields) => store.patchMessage(BUSY, '5000', fields),
  }),
  define({ name: 'removeMessage', prepare: (run) => String(100 + run), act: (id) => store.removeMessage(BUSY, id) }),
  define({
    name: 'mergeMessages, a page',
    // Pages do not overlap: run 0 gives 30,000 to 30,049, and run 1 starts at 30,050.
    prepare: (run) => messages(30_000 + run * PAGE, PAGE),
    act: (page) => store.mergeMessages(BUSY, page),
  }),
  define({
    name: 'replaceLatestMessages',
    // New objects for ids that the chat already has. The ids must be numeric here, or toISOString
    // throws, so no pending message may be left among them.
    prepare: () => (busyChat()?.messages ?? []).slice(-PAGE).map(({ id }) => message(Number(id))),
    act: (page) => store.replaceLatestMessages(BUSY, page, true),
  }),
  define({
    name: 'prependMessages, a page',
    // Run 0 gives -50 to -1, run 1 gives -100 to -51, so each page ends right before the previous
    // one starts.
    prepare: (run) => messages(-(run + 1) * PAGE, PAGE),
    act: (page) => store.prependMessages(BUSY, page),
  }),
  define({ name: 'markPeerRead', prepare: (run) => 9000 + run, act: (id) => store.markPeerRead(BUSY, id, USER_ID) }),
  define({
    name: 'setMessages, all at once',
    // Each run starts from an empty chat. As the last case, this leaves messages 1 to 10,000 for
    // countRenewed.
    prepare: () => {
      store.setMessages(BUSY, []);
      return messages(1, MESSAGES);
    },
    act: (all) => store.setMessages(BUSY, all),
  }),
];

store.setChats(chatList());
store.setMessages(BUSY, messages(1, MESSAGES));
/**
 * The cases share one store and run in order, so each starts with what the earlier ones left.
 */
const report: StoreReport = { times: cases.map(measure), renewed: countRenewed() };
Object.assign(globalThis, { storeReport: report });

export interface StoreReport {
  /** In milliseconds. */
  times: { name: string; median: number; worst: number }[];
  /** The number of records that one new message has replaced. */
  renewed: { chats: number; messages: number };
}

function measure({ name, prepare, act }: Case<unknown>) {
  const times = Array.from({ length: RUNS }, (_, run) => {
    const input = prepare(run);
    const start = performance.now();
    act(input);
    return performance.now() - start;
  });
  const sorted = times.toSorted((a, b) => a - b);
  // With 40 runs, the median is the 21st shortest time, the upper of the two in the middle.
  return { name, median: sorted[RUNS >> 1] ?? 0, worst: sorted.at(-1) ?? 0 };
}

/**
 * Compares by identity: a record counts if its object was not in the store before. The new message
 * counts too.
 */
function countRenewed() {
  const before = new Set(useChatStore.getState().chats);
  const knownMessages = new Set(busyChat()?.messages);
  store.addMessage(BUSY, message(90_000));
  return {
    chats: useChatStore.getState().chats.filter((chat) => !before.has(chat)).length,
    messages: busyChat()?.messages?.filter((entry) => !knownMessages.has(entry)).length ?? 0,
  };
}
