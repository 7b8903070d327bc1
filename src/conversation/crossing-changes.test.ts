/**
 * Random courses in which the user's reactions, marks, edits and deletions cross with what others do, with pages of messages
 * and with refusals. Pages come over HTTP and overtake everything else; events and the answers to changes share the socket. In
 * the end, the screen must show what the service has, and nothing that the user has changed may flash in between.
 */

import { expect, test, vi } from 'vitest';
import { saveEditedMessage } from '../composer/save-edited-message';
import { apiFetch } from '../core/api/api-fetch';
import { ApiError } from '../core/api/api-errors';
import { fetchMessagesPage } from '../core/api/message-pages';
import { type SocketRequestOptions, socketApiRequest } from '../core/api/socket-request';
import { handleMessageDelete, handleMessageEdit } from '../core/realtime/message-events';
import type { Chat } from '../core/records/chat';
import type { Message } from '../core/records/message';
import type { User } from '../core/records/user';
import { useAuthStore } from '../core/stores/auth-store';
import { messagesOf, useChatStore } from '../core/stores/chat-store';
import { deleteConversationMessage } from '../message/delete-messages';
import { pause } from '../platform/browser/pause';
import { createRandom } from '../platform/testing/seeded-random';
import { markMessage } from './actions/use-message-statuses';
import { toggleReaction } from './actions/message-reactions';

// Both transports are replaced, so that each course can route pages and changes to its own
// FarChat.
vi.mock('../core/api/socket-request', () => ({ socketApiRequest: vi.fn() }));
vi.mock('../core/api/api-fetch', () => ({ apiFetch: vi.fn() }));

const ME = 5;
const IGOR = 7;
const EMOJIS = ['👍', '🔥'];
const STATUS = { id: '3', title: 'Готово', color: '#00A500' };
/**
 * An upper bound in milliseconds of the fake clock. Pages spend it in two pauses, each shorter
 * than 1500.
 */
const LONGEST_MS = 3000;

interface StoredMessage {
  text: string;
  editedAt?: string;
  reactions: Map<string, Set<number>>;
  marks: Set<number>;
}

/** A chat of the service. What it tells takes its time. */
class FarChat {
  readonly messages = new Map<string, StoredMessage>();
  /**
   * When the latest event queued so far is due. No later event may be due before it.
   */
  private lastEventAt = 0;

  constructor(
    readonly id: string,
    firstId: number,
    private readonly random: (below: number) => number,
    private readonly refuses: boolean,
  ) {
    // Seed 1 gives chat 1001 with the messages 10010, 10011 and 10012. The first ids are ten
    // apart, so courses never share a message.
    for (let id = firstId; id < firstId + 3; id += 1) {
      this.messages.set(String(id), { text: 'Привет', reactions: new Map(), marks: new Set() });
    }
  }

  /**
   * Builds the record as the service would send it. The arrays are copies, so a record on its way
   * keeps the state of the moment when it was made. The message must still exist.
   */
  view(id: string) {
    const { text, editedAt, reactions, marks } = this.messages.get(id) as StoredMessage;
    return {
      id: Number(id),
      chatId: Number(this.id),
      senderId: ME,
      body: text,
      editedAt,
      createdAt: `2025-03-01T10:00:0${Number(id) % 10}.000Z`,
      reactions: [...reactions].map(([reaction, all]) => ({ reaction, count: all.size, userIds: [...all] })),
      messageStatuses: marks.size > 0 ? [{ ...STATUS, id: 3, count: marks.size, userIds: [...marks] }] : [],
    };
  }

  react(id: string, userId: number, emoji: string): void {
    const { reactions } = this.messages.get(id) as StoredMessage;
    const givers = reactions.get(emoji) ?? new Set();
    // Set.delete tells whether the user was among the givers, so a miss means that the reaction
    // has to be added.
    if (!givers.delete(userId)) givers.add(userId);
    // An emoji without givers is dropped, so that it does not appear as an empty reaction in the
    // final comparison.
    if (givers.size > 0) reactions.set(emoji, givers);
    else reactions.delete(emoji);
    this.tellEdit(id);
  }

  mark(id: string, userId: number, isSet: boolean): void {
    this.messages.get(id)?.marks[isSet ? 'add' : 'delete'](userId);
    this.tellEdit(id);
  }

  edit(id: string, text = `Правка ${Date.now()}`): void {
    Object.assign(this.messages.get(id) as StoredMessage, { text, editedAt: new Date().toISOString() });
    this.tellEdit(id);
  }

  remove(id: string): void {
    this.messages.delete(id);
    this.tell(() => handleMessageDelete({ chatId: this.id, messageId: id }));
  }

  /**
   * The snapshot is taken between the two pauses, so it can already be outdated on arrival. It
   * bypasses tell, which lets a page overtake events that were queued earlier.
   */
  async readPage(): Promise<unknown> {
    await pause(this.random(LONGEST_MS / 2));
    const page = { messages: [...this.messages.keys()].map((id) => this.view(id)), prevCursor: null };
    await pause(this.random(LONGEST_MS / 2));
    return page;
  }

  /**
   * The change takes effect after the first pause, and its answer then queues behind all events
   * told so far, including the one that the change itself has caused.
   */
  async change({ path, method = '', body = {} }: SocketRequestOptions): Promise<unknown> {
    await pause(this.random(LONGEST_MS / 2));
    // An error is returned rather than thrown, so that a refusal waits its turn in the queue like
    // any other answer.
    const reply = this.decide(path, method, body);
    await new Promise<void>((resolve) => this.tell(resolve));
    if (reply instanceof Error) throw reply;
    return reply;
  }

  private decide(path: string, method: string, body: Record<string, unknown>): unknown {
    // For "/messages/10010/reactions" this yields the id 10010 and the action "reactions"; a path
    // that ends after the id yields an empty action.
    const [, id = '', action] = /^\/messages\/(\d+)\/?(\w*)/.exec(path) ?? [];
    if (!this.messages.has(id)) return new ApiError('Сообщение не найдено', 404);
    // About one change in four is refused, before anything is stored, so the screen has to go back
    // to the earlier state.
    if (this.refuses && this.random(4) === 0) return new ApiError('Нельзя', 403);
    // Returns early because the message is gone and view could no longer read it.
    if (method === 'DELETE') return this.remove(id);
    if (method === 'PATCH') this.edit(id, String(body.body));
    if (action === 'reactions') this.react(id, ME, String(body.reaction));
    else if (action) this.mark(id, ME, body.active === true);
    return { message: this.view(id) };
  }

  private tellEdit(id: string): void {
    // Captured now and not on delivery, so an event may describe a state that later changes have
    // already replaced.
    const message = this.view(id);
    this.tell(() => void handleMessageEdit({ chatId: this.id, message }));
  }

  private tell(event: () => void): void {
    // If the last event is due at 5000 and this one draws 4200, it moves to 5000 as well. Timers
    // due at the same moment fire in the order in which they were set, so the order of the socket
    // holds.
    this.lastEventAt = Math.max(this.lastEventAt, Date.now() + this.random(LONGEST_MS / 2));
    setTimeout(event, this.lastEventAt - Date.now());
  }
}

const hasReaction = (message: Message | undefined, emoji: string): boolean =>
  message?.reactions?.some(({ reaction, userIds }) => reaction === emoji && userIds.includes(ME)) ?? false;

/** What people see of a chat. */
const shownIn = (chatId: string) =>
  messagesOf(chatId).map(({ id, text, reactions = [], messageStatuses = [] }) => ({
    id,
    text,
    reactions: reactions.map(({ reaction, userIds }) => `${reaction} ${userIds.toSorted().join()}`).toSorted(),
    marks: messageStatuses.flatMap(({ userIds }) => userIds).toSorted(),
  }));

/**
 * Must produce the same fields in the same order as shownIn, because the two are compared as JSON.
 * Users and reactions are sorted since their order may differ, but messages are not, so their
 * order counts.
 */
const heldBy = (chat: FarChat) =>
  [...chat.messages].map(([id, { text, reactions, marks }]) => ({
    id,
    text,
    reactions: [...reactions].map(([emoji, all]) => `${emoji} ${[...all].toSorted().join()}`).toSorted(),
    marks: [...marks].toSorted(),
  }));

/** One course. Returns what went wrong. */
async function live(seed: number, refuses: boolean): Promise<string[]> {
  // Delays, refusals and steps all draw from this one generator, so a seed repeats its course. An
  // additional draw anywhere changes everything after it.
  const random = createRandom(seed);
  const chat = new FarChat(String(1000 + seed), 10 * (1000 + seed), random, refuses);
  const ids = [...chat.messages.keys()];
  // Deleted messages stay among the ids, so steps must cope with one that is gone.
  const anyId = () => ids[random(ids.length)] as string;
  vi.mocked(socketApiRequest).mockImplementation((request) => chat.change(request));
  vi.mocked(apiFetch).mockImplementation(() => chat.readPage() as never);
  useChatStore.setState({ chats: [{ id: chat.id, kind: 'group', name: '', unread: 0, myRole: 'owner' } as Chat] });

  const readPage = async () => {
    const { messages } = await fetchMessagesPage(chat.id, { httpOnly: true });
    useChatStore.getState().replaceLatestMessages(chat.id, messages);
  };
  // The promise is awaited only after the clock has moved, since the pauses inside cannot end
  // while fake time stands still.
  const reading = readPage();
  await vi.advanceTimersByTimeAsync(LONGEST_MS);
  await reading;

  /** What the user has made of each message and reaction. Only a refusal may undo it. */
  const wishes = new Map<string, boolean>();
  const flashes = new Set<string>();
  const watch = () => {
    // A refusal rightly takes back what the user did, which would look like a flash here.
    if (refuses) return;
    const shown = new Map(messagesOf(chat.id).map((message) => [message.id, message]));
    for (const [wish, isSet] of wishes) {
      // A wish is "10010 👍" for a reaction, or just "10010" for a deleted message, which must stay
      // off the screen.
      const [id = '', emoji] = wish.split(' ');
      const message = shown.get(id);
      const isThere = emoji ? hasReaction(message, emoji) : message !== undefined;
      // A missing message does not count against a reaction, because someone may have deleted it
      // meanwhile.
      if (isThere !== isSet && (message || !emoji)) flashes.add(`${wish} flashes`);
    }
  };
  const stop = useChatStore.subscribe(watch);

  const react = () => {
    const [id, emoji] = [anyId(), EMOJIS[random(2)] as string];
    // The old wish has to go before the toggle, or the watcher would report the user's own change
    // as a flash. The new wish is read from what the screen shows right afterwards.
    wishes.delete(`${id} ${emoji}`);
    toggleReaction(id, emoji);
    const after = messagesOf(chat.id).find((message) => message.id === id);
    if (after) wishes.set(`${id} ${emoji}`, hasReaction(after, emoji));
  };

  const steps: (() => void)[] = [
    react,
    react,
    () => {
      const id = anyId();
      const isMarked = messagesOf(chat.id).some((one) => one.id === id && one.messageStatuses?.length);
      void markMessage(chat.id, id, STATUS, !isMarked);
    },
    () => {
      const message = messagesOf(chat.id).find(({ id }) => id === anyId());
      if (!message) return;
      void deleteConversationMessage(chat.id, message, 'all');
      wishes.set(message.id, false);
    },
    () => {
      const message = messagesOf(chat.id).find(({ id }) => id === anyId());
      // Edits leave no wish, so only the comparison at the end covers them.
      if (message) void saveEditedMessage(chat.id, message, `Своя правка ${Date.now()}`);
    },
    () => void readPage(),
    () => void readPage(),
    ...[
      (id: string) => chat.react(id, IGOR, EMOJIS[random(2)] as string),
      (id: string) => chat.mark(id, IGOR, random(2) === 0),
      (id: string) => chat.edit(id),
      (id: string) => void (random(3) === 0 && chat.remove(id)),
    ].map((act) => () => {
      const id = anyId();
      // These steps act on the service directly, as another person would, and need a message that
      // still exists there.
      if (chat.messages.has(id)) act(id);
    }),
  ];
  // Steps are less than 900 ms apart while an answer can take far longer, so several changes are
  // usually under way together.
  for (let count = 0; count < 12; count += 1) {
    steps[random(steps.length)]?.();
    await vi.advanceTimersByTimeAsync(random(900));
  }
  // Lets 36 seconds pass so that pending answers, events and pages arrive before the comparison.
  // The watcher is still on, so late flashes count too.
  await vi.advanceTimersByTimeAsync(12 * LONGEST_MS);
  stop();
  const [shown, held] = [shownIn(chat.id), heldBy(chat)].map((all) => JSON.stringify(all));
  return [...flashes, ...(shown === held ? [] : [`shown ${shown}, held ${held}`])];
}

test.each([false, true])('the screen agrees with the service, with refusals: %s', async (refuses) => {
  // A fixed start time keeps the texts of edits, which contain the clock, the same when the
  // courses are repeated.
  vi.useFakeTimers({ now: Date.parse('2025-03-01T12:00:00Z') });
  vi.stubGlobal('window', new EventTarget());
  useAuthStore.setState({ user: { id: String(ME) } as User });
  const courses = Number(process.env.COURSES ?? 200);
  const wrong: string[] = [];
  for (let seed = 1; seed <= courses; seed += 1) {
    // The second run shifts its seeds, by default to 201 to 400, so it does not meet chats that
    // the first left in the stores. The label stays unshifted: there, fault 1 belongs to seed 201.
    for (const fault of await live(seed + (refuses ? courses : 0), refuses)) wrong.push(`${seed}: ${fault}`);
  }
  vi.useRealTimers();
  expect(wrong).toEqual([]);
});
