/**
 * Random courses of reading a busy group over a bad line: outages, late and lost answers, a hidden tab. Others write, edit
 * and delete meanwhile, and the reader scrolls, jumps, and looks at single topics. In the end, the reader scrolls from the
 * newest message to the first and back, and must have seen every message with its latest text, and no deleted one.
 */

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '../../core/api/api-errors';
import { apiFetch } from '../../core/api/api-fetch';
import { invalidateMessagesCache } from '../../core/api/message-pages';
import type { Connection } from '../../core/connection/connection';
import { getSocket } from '../../core/connection/socket';
import { inChatOrder } from '../../core/realtime/chat-event-queue';
import { handleMessageDelete, handleMessageEdit, handleMessageNew } from '../../core/realtime/message-events';
import { scheduleMessageRecovery } from '../../core/realtime/message-recovery';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import type { User } from '../../core/records/user';
import { useAuthStore } from '../../core/stores/auth-store';
import { useChatStore } from '../../core/stores/chat-store';
import { compareMessageIds } from '../../core/text/ids';
import { pause } from '../../platform/browser/pause';
import { createRandom } from '../../platform/testing/seeded-random';
import { type ChatHistory, createChatHistory } from './chat-history';
import { createCommentsThread } from './comments-thread';
import { fetchContextPage } from './history-pages';
import { hasOlderPages } from './loaded-pages';
import { watchForMissedMessages } from './missed-messages';

// FarGroup supplies the behaviour of apiFetch and getSocket in its constructor. The rest of the
// loading code under test runs unmocked on top of these two.
vi.mock('../../core/api/api-fetch', () => ({ apiFetch: vi.fn() }));
vi.mock('../../core/connection/socket', () => ({ getSocket: vi.fn(), isSocketConnected: () => false }));

const READER = 5;
const IGOR = 7;
const TOPICS = [31, 32];

interface StoredMessage {
  id: number;
  senderId: number;
  text: string;
  topicId: number;
  editedAt?: string;
}

/** A group of the service, and the reader's line to it. */
class FarGroup {
  messages: StoredMessage[] = [];
  /** The longest time that a request takes on its way, and that its answer takes back. */
  slowness = 300;
  /** So many of ten requests fail. */
  failures = 0;
  /**
   * Whether requests get through. The socket has its own flag, because the line can be up while
   * the socket is still down, as it is after goOnline until connectSoon fires.
   */
  private isOnline = true;
  private isConnected = false;
  private readonly connectListeners = new Set<() => void>();
  private lastId = 1000;
  /**
   * When the latest scheduled event arrives. It never moves back, which keeps events in the order
   * in which they were told.
   */
  private lastEventAt = 0;

  constructor(
    readonly id: string,
    private readonly random: (below: number) => number,
  ) {
    // Nothing is connected yet, so tell drops the events of these first messages. The reader can
    // get them only by loading pages.
    this.write(300 + random(100));
    vi.mocked(apiFetch).mockImplementation((path) => this.answer(path) as never);
    vi.mocked(getSocket).mockReturnValue({
      on: (_event: string, listener: () => void) => this.connectListeners.add(listener),
      off: (_event: string, listener: () => void) => this.connectListeners.delete(listener),
    } as unknown as Connection);
    this.connectSoon();
  }

  write(count: number): void {
    for (let left = count; left > 0; left -= 1) this.tell(handleMessageNew, { message: this.view(this.add(IGOR)) });
  }

  /** The reader's own message needs no socket. */
  send(): void {
    // While offline, nothing is stored either: a message that cannot be sent does not exist for
    // the group.
    if (this.isOnline) void handleMessageNew({ message: this.view(this.add(READER)) });
  }

  edit(message: StoredMessage): void {
    // The clock in the text lets the final comparison tell a later edit from an earlier one. The
    // stored message changes even if the reader is disconnected and gets no event.
    Object.assign(message, { text: `Правка ${Date.now()}`, editedAt: new Date().toISOString() });
    this.tell(handleMessageEdit, { message: this.view(message) });
  }

  remove(first: number, count: number): void {
    // The messages leave the store first, so a page cut from now on lacks them, even if the events
    // are lost or still on their way.
    for (const { id } of this.messages.splice(first, count)) {
      this.tell(handleMessageDelete, { chatId: this.id, messageId: id });
    }
  }

  disconnect(): void {
    this.isConnected = false;
  }

  connectSoon(): void {
    setTimeout(() => {
      // Several of these timers may be pending, and the line may have gone down again, so the
      // state is checked when the timer fires and not when it is set.
      if (this.isConnected || !this.isOnline) return;
      this.isConnected = true;
      // Cached pages may lack what was written during the outage. They are dropped before the
      // listeners run, since those ask for pages.
      invalidateMessagesCache();
      scheduleMessageRecovery(this.id);
      for (const listener of this.connectListeners) listener();
    }, this.random(3000));
  }

  goOffline(): void {
    this.isOnline = false;
    // Some browsers notice it only later.
    Object.assign(navigator, { onLine: this.random(2) === 0 });
    this.disconnect();
  }

  goOnline(): void {
    this.isOnline = true;
    Object.assign(navigator, { onLine: true });
    // The flags are set before the event goes out, so that its listeners already find the line up.
    // The socket follows up to three seconds later.
    window.dispatchEvent(new Event('online'));
    this.connectSoon();
  }

  listOf(topicId: string | null): StoredMessage[] {
    return this.messages.filter((message) => !topicId || String(message.topicId) === topicId);
  }

  private add(senderId: number): StoredMessage {
    this.lastId += 1;
    const topicId = TOPICS[this.random(2)] as number;
    const message = { id: this.lastId, senderId, text: `Запись ${this.lastId}`, topicId };
    this.messages.push(message);
    return message;
  }

  /**
   * The page is cut between two pauses, so whatever is written, edited or deleted during the
   * second one is not in the answer, though an event may have told the reader already. Going
   * offline at either point loses the answer. With failures at 3, a draw of 0, 1 or 2 out of ten
   * loses it too.
   */
  private async answer(path: string): Promise<unknown> {
    await pause(this.random(this.slowness));
    if (!this.isOnline) throw new TypeError('Failed to fetch');
    const isLost = this.random(10) < this.failures;
    const page = this.pageOf(new URL(path, 'http://service').searchParams);
    await pause(this.random(this.slowness));
    if (isLost || !this.isOnline) throw new ApiError('Нет ответа', 502);
    if (!page) throw new ApiError('Сообщение не найдено', 404);
    return page;
  }

  /**
   * A missing parameter becomes 0 and counts as not given. With ids 1001 to 1300, a limit of 50
   * and before 1201, next is 200, so the page holds 1151 to 1200 and its cursor is 1151. With a
   * limit of 40 around the message at index 100, end is 120 and start is 80. The message in the
   * middle must still exist, or the request gets a 404, while a deleted one still works as a
   * cursor because the search takes the first id that is not smaller.
   */
  private pageOf(query: URLSearchParams) {
    const list = this.listOf(query.get('topicId'));
    const [limit = 0, before, around] = ['limit', 'before', 'around'].map((name) => Number(query.get(name)));
    const asked = list.findIndex(({ id }) => id === around);
    if (around && asked < 0) return null;
    const next = before ? list.findIndex(({ id }) => id >= before) : -1;
    const last = next < 0 ? list.length : next;
    const end = around ? Math.min(list.length, asked + Math.ceil(limit / 2)) : last;
    const start = Math.max(0, end - limit);
    const messages = list.slice(start, end).map((message) => this.view(message));
    return { messages, prevCursor: start > 0 ? String(messages[0]?.id ?? before) : null };
  }

  private view({ id, senderId, text, topicId, editedAt }: StoredMessage) {
    // One second per id, so that ordering by time and ordering by id agree.
    const createdAt = new Date(Date.UTC(2025, 0, 1) + id * 1000).toISOString();
    return { id, chatId: Number(this.id), senderId, body: text, topicId, createdAt, editedAt };
  }

  /**
   * Delays differ, but the order stays. If one event draws 150 ms and the next, told 10 ms later,
   * draws 20, the second is held until 150 as well. The connection is checked again on arrival, so
   * an event on its way is lost if the socket is down at that moment.
   */
  private tell(handle: (event: unknown) => void | Promise<void>, event: unknown): void {
    if (!this.isConnected) return;
    const inOrder = inChatOrder(handle);
    this.lastEventAt = Math.max(this.lastEventAt, Date.now() + this.random(200));
    setTimeout(() => void (this.isConnected && inOrder(event)), this.lastEventAt - Date.now());
  }
}

/** So many messages fit on the screen. */
const SCREEN = 8;

/** Somebody who reads the group. Loads what is near, like the list on a real screen. */
class Reader {
  /**
   * Ids that were on the screen during readOn. Other scrolling and jumps do not count.
   */
  readonly seen = new Set<string>();
  private history!: ChatHistory;
  private stopWatching = () => {};
  /** The first message on the screen. Null at the end of the list. */
  private topId: string | null = null;

  constructor(private readonly group: FarGroup) {
    this.open();
  }

  get topicId(): string | null {
    return this.history.state.getState().topicId;
  }

  get messages(): Message[] {
    return this.history.messages();
  }

  open(): void {
    const history = createChatHistory(this.group.id);
    this.history = history;
    this.topId = null;
    history.load();
    this.watch();
    // Loading one page may bring the next gap or the next older page near the screen, so each
    // change of the stretches looks again after about a frame. A history that has been replaced in
    // the meantime is ignored.
    history.pages.state.subscribe(({ stretches }, before) => {
      if (stretches !== before.stretches) setTimeout(() => history === this.history && this.loadNearby(), 16);
    });
  }

  close(): void {
    this.stopWatching();
    this.history.close();
  }

  showTopic(topicId: string | null): void {
    this.topId = null;
    this.history.selectTopic(topicId);
    // The watcher keeps the topic that it was started with, so a new topic needs a new watcher.
    this.watch();
  }

  /**
   * With 100 messages, last is 92. From the end, scroll(-4) puts the message at index 88 on top.
   * Then scroll(4) reaches 92, which is not below last, so topId becomes null and the reader
   * follows the end again.
   */
  scroll(rows: number): void {
    const last = Math.max(0, this.messages.length - SCREEN);
    const top = Math.max(0, this.top() + rows);
    this.topId = top < last ? (this.messages[top]?.id ?? null) : null;
    this.loadNearby();
  }

  /**
   * The reader may switch topics or reopen the group while the page is on its way. The page then
   * belongs to a list that is no longer shown and is dropped, as is a jump whose request failed.
   */
  async jump({ id }: StoredMessage): Promise<void> {
    const { history, topicId } = this;
    const page = await fetchContextPage(this.group.id, String(id), topicId).catch(() => null);
    await history.waitForLatest();
    if (!page || history !== this.history || topicId !== this.topicId) return;
    history.pages.noteContext(page);
    useChatStore.getState().mergeMessages(this.group.id, page.messages);
    this.topId = String(id);
    this.loadNearby();
  }

  /** Scrolls slowly until nothing more comes. */
  async readOn(direction: -1 | 1): Promise<void> {
    for (let still = 0; still < 12; still += 1) {
      const top = this.top();
      for (const { id } of this.messages.slice(top, top + SCREEN)) this.seen.add(id);
      if (direction < 0 ? top > 0 : this.topId !== null) still = 0;
      this.scroll(4 * direction);
      await vi.advanceTimersByTimeAsync(100);
    }
  }

  private watch(): void {
    // Without this, the watcher of the previous topic would go on asking.
    this.stopWatching();
    const part = { topicId: this.topicId };
    const isAtEnd = () => this.topId === null;
    this.stopWatching = watchForMissedMessages(this.history, createCommentsThread(this.history), part, isAtEnd);
  }

  /**
   * If the top message was deleted, the next newer one takes its place. If there is none, the
   * reader is at the end.
   */
  private top(): number {
    const { topId, messages } = this;
    const last = Math.max(0, messages.length - SCREEN);
    const top = topId ? messages.findIndex(({ id }) => compareMessageIds(id, topId) >= 0) : last;
    return top < 0 ? last : top;
  }

  /**
   * With a screen of 8, a top row below 8 loads the older page, and one from 8 to 15 only
   * prefetches it.
   */
  private loadNearby(): void {
    const { pages } = this.history;
    const loaded = pages.state.getState();
    const [messages, top] = [this.messages, this.top()];
    if (hasOlderPages(loaded)) {
      if (top < SCREEN) void pages.loadMore();
      else if (top < 2 * SCREEN) pages.prefetchOlder();
    }
    // Each stretch but the first begins right after a gap, so the index of its first message is
    // where the gap lies. With top at 50, gaps at 43 to 65 count as near; those below 54 are
    // filled with 'newer', the others with 'older'. An index of 0 or -1 has no loaded message
    // before it and is passed over.
    for (const { oldestId } of loaded.stretches.slice(1)) {
      const gap = messages.findIndex(({ id }) => compareMessageIds(id, oldestId) >= 0);
      const isNear = gap > 0 && gap > top - SCREEN && gap < top + 2 * SCREEN;
      if (isNear) void pages.fillGap(oldestId, gap < top + SCREEN / 2 ? 'newer' : 'older');
    }
    pages.refresh(() => messages.slice(Math.max(0, top - SCREEN), top + 2 * SCREEN).map(({ id }) => id));
  }
}

/**
 * The group must exist before the reader, who loads and watches at once through the mocks that the
 * group sets up. Each seed has its own chat id, so courses do not mix in the shared stores.
 */
function openGroup(seed: number) {
  const random = createRandom(seed);
  const id = String(1000 + seed);
  useChatStore.setState({ chats: [{ id, kind: 'group', name: '', unread: 0 } as Chat], activeChatId: id });
  const group = new FarGroup(id, random);
  return { random, group, reader: new Reader(group) };
}

function hide(isHidden: boolean): void {
  Object.assign(document, { hidden: isHidden });
  document.dispatchEvent(new Event('visibilitychange'));
}

/** One course. Returns what went wrong. */
async function live(seed: number): Promise<string[]> {
  const { random, group, reader } = openGroup(seed);
  // Needs a list that is not empty.
  const pick = <T>(all: readonly T[]): T => all[random(all.length)] as T;
  const steps = [
    () => group.write(1 + random(5)),
    () => group.write(40 + random(90)),
    () => group.send(),
    () => group.edit(pick([pick(group.messages), ...group.messages.slice(-1)])),
    () => group.remove(random(3) ? random(group.messages.length) : group.messages.length - 3, 1 + random(8)),
    () => {
      group.disconnect();
      group.connectSoon();
    },
    () => group.goOffline(),
    () => group.goOnline(),
    () => {
      // What is written here causes no event, as goOffline has disconnected the socket. The later
      // write may fall before or after the reconnection, which takes up to three seconds.
      group.goOffline();
      group.write(random(130));
      group.goOnline();
      if (random(2)) setTimeout(() => group.write(1 + random(60)), random(4000));
    },
    () => (group.slowness = pick([300, 3000, 8000])),
    () => (group.failures = pick([0, 0, 3, 9])),
    () => reader.scroll(pick([-4, -30, -100, 4, 30, 1000])),
    () => reader.scroll(pick([-4, -30, -100])),
    () => void reader.jump(pick(group.messages)),
    () => reader.showTopic(pick([null, null, ...TOPICS.map(String)])),
    () => {
      reader.close();
      if (random(2)) group.write(random(70));
      reader.open();
    },
    () => hide(true),
    () => hide(false),
  ];
  // A wait of 0 lets the next step begin while the requests of the last one are still running.
  for (let count = 0; count < 14; count += 1) {
    pick(steps)();
    await vi.advanceTimersByTimeAsync(pick([0, 100, 1000, 4000]));
  }

  // Faults count only once the line is good again. The socket is back within three seconds, so the
  // single message after that arrives as a live event, and ten more seconds leave room for
  // recovery.
  Object.assign(group, { slowness: 100, failures: 0 });
  hide(false);
  group.goOnline();
  await vi.advanceTimersByTimeAsync(3000);
  group.write(1);
  await vi.advanceTimersByTimeAsync(10_000);
  reader.scroll(1000);
  await reader.readOn(-1);
  await reader.readOn(1);
  // The shown messages are compared with the stored ones of the same topic only, and both are read
  // before the reader closes.
  const shown = new Map(reader.messages.map((message) => [Number(message.id), message.text]));
  const stored = new Map(group.listOf(reader.topicId).map((message) => [message.id, message.text]));
  reader.close();

  const [shownIds, storedIds] = [[...shown.keys()], [...stored.keys()]];
  const faults = {
    // Whoever has read down to the end for a minute no longer needs what is far above.
    missing: storedIds.filter((one) => !shown.has(one) && !reader.seen.has(String(one))),
    'never on the screen': storedIds.filter((one) => shown.has(one) && !reader.seen.has(String(one))),
    'with an old text': storedIds.filter((one) => shown.has(one) && shown.get(one) !== stored.get(one)),
    deleted: shownIds.filter((one) => !stored.has(one)),
  };
  // A fault reads like "318: 2 deleted, 1405 to 1409" and begins with the seed of its course.
  // Kinds without ids add nothing.
  return Object.entries(faults).flatMap(([name, ids]) =>
    ids.length > 0 ? `${seed}: ${ids.length} ${name}, ${ids[0]} to ${ids.at(-1)}` : [],
  );
}

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-03-01T12:00:00Z') });
  vi.stubGlobal('window', new EventTarget());
  useAuthStore.setState({ user: { id: String(READER) } as User });
});
afterEach(() => void vi.useRealTimers());

test('a reader on a bad line finds every message', async () => {
  // By default the seeds 318 to 367 run. Setting SEED and COURSES=1 runs a single course. Courses
  // run one after another because they share the mocks, the stores and the clock.
  const { SEED = 318, COURSES = 50 } = process.env;
  const faults: string[] = [];
  for (let course = 0; course < Number(COURSES); course += 1) faults.push(...(await live(Number(SEED) + course)));
  expect(faults).toEqual([]);
});

test.each([false, true])(
  'a busy group that stays open does not grow, and loses nothing (hidden: %s)',
  async (isHidden) => {
    const { group, reader } = openGroup(1);
    await vi.advanceTimersByTimeAsync(5000);
    hide(isHidden);
    const lengths: number[] = [];
    for (let minute = 0; minute < 12; minute += 1) {
      // Others go on writing while the newest page is on its way.
      group.slowness = minute % 2 ? 100 : 25_000;
      for (let part = 0; part < 12; part += 1) {
        group.write(30);
        await vi.advanceTimersByTimeAsync(5000);
      }
      lengths.push(reader.messages.length);
    }
    // 4320 messages are written in these twelve minutes, so a list that kept them all would fail
    // by far. It must also have been short at the end of at least four of the minutes.
    expect(Math.max(...lengths)).toBeLessThan(800);
    expect(lengths.filter((length) => length < 400).length).toBeGreaterThan(3);

    // Nor does it catch up with everything when the user is back.
    hide(false);
    await vi.advanceTimersByTimeAsync(30_000);
    expect(reader.messages.length).toBeLessThan(800);
    // Leaving the end matters: the watcher shortens the list only for a reader at the end, and
    // here everything up to the first message must stay loaded.
    reader.scroll(-10);
    await reader.readOn(-1);
    expect(reader.messages.map(({ id }) => Number(id))).toEqual(group.messages.map(({ id }) => id));
    reader.close();
  },
);
