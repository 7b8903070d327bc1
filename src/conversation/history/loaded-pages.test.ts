/*
 * Checks how a history is loaded in pieces, with numbers as message ids and a plain set as the
 * loaded messages. The opened history begins with its newest page already noted and shown. The
 * tests then jump, fill gaps, delete messages or break the connection, and compare what is loaded,
 * which gaps are left and which requests were made. Fake timers let the pauses after failures pass
 * at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MessagesPage } from '../../core/api/message-pages';
import type { Message } from '../../core/records/message';
import { createLoadedPages, hasOlderPages } from './loaded-pages';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
});
afterEach(() => void vi.useRealTimers());

/** A history of messages 1 to `length`, in pages of 10. A cursor is an id and leads to the page before that message. */
function openHistory(length: number, { failures = 0, deleted = [] as number[], own = [] as number[] } = {}) {
  // Tests also add ids here directly. Such messages are loaded, but no stretch knows of them, just
  // like those left from an earlier visit.
  const loaded = new Set<number>();
  const asked: string[] = [];
  let failuresLeft = failures;
  const message = (id: number) => ({ id: String(id), from: own.includes(id) ? 'me' : 'them' }) as Message;
  const page = (from: number, to: number): MessagesPage => {
    const ids = Array.from({ length: to - from + 1 }, (_, index) => from + index);
    const messages = ids.filter((id) => !deleted.includes(id)).map(message);
    // The cursor follows the range that was asked for, even if its messages were deleted. So a
    // page can be empty and still lead further back.
    return { messages, prevCursor: from > 1 ? String(from) : null };
  };
  const show = ({ messages }: MessagesPage) => messages.forEach(({ id }) => loaded.add(Number(id)));
  const pages = createLoadedPages({
    loadBefore: async (cursor) => {
      asked.push(`< ${cursor}`);
      // The count goes down inside the error text, so each thrown error uses up one failure.
      if (failuresLeft > 0) throw new Error(`No network, ${(failuresLeft -= 1)} left`);
      return page(Math.max(1, Number(cursor) - 10), Number(cursor) - 1);
    },
    loadAround: async (id) => {
      asked.push(`around ${id}`);
      if (deleted.includes(Number(id))) throw new Error('Gone');
      return page(Math.max(1, Number(id) - 5), Math.min(length, Number(id) + 5));
    },
    // The set keeps the order of adding, and a filled gap adds older ids late. The numeric sort
    // restores the order that the source promises, oldest first.
    messages: () => [...loaded].sort((a, b) => a - b).map(message),
    show,
    remove: (id) => loaded.delete(Number(id)),
    forget: (isOld) => [...loaded].filter((id) => isOld(String(id))).forEach((id) => loaded.delete(id)),
  });
  /** Acts like the conversation when it opens, and after a break. */
  const readNewest = (newestId: number) => {
    const newest = page(newestId - 9, newestId);
    // Noting has to come before showing. The page is compared with the loaded messages to find
    // missed ones, and once it is shown, nothing in it would seem missed.
    pages.notePage(newest, null);
    show(newest);
  };
  readNewest(length);
  /** Acts like a jump to a message. */
  const jumpTo = (id: number) => {
    const around = page(id - 5, id + 5);
    pages.noteContext(around);
    show(around);
  };
  // Before the first stretch there is only older history, which is no gap. Each later stretch
  // begins after one.
  const gaps = () =>
    pages.state
      .getState()
      .stretches.slice(1)
      .map(({ oldestId }) => oldestId);
  return { pages, loaded, asked, readNewest, jumpTo, gaps, hasOlder: () => hasOlderPages(pages.state.getState()) };
}

type History = ReturnType<typeof openHistory>;

test('one page is loaded in advance, until the start of the history', async () => {
  const { pages, loaded, asked, hasOlder } = openHistory(35);
  const both = await Promise.all([pages.loadMore(), pages.loadMore()]);
  // Both calls share one load, which shows 16 to 25. The page before 16 is only requested in
  // advance, so 20 messages are loaded and not 30.
  expect([both, loaded.size, asked]).toEqual([[true, true], 20, ['< 26', '< 16']]);
  expect(await pages.loadMore()).toBe(true);
  expect(await pages.loadMore()).toBe(true);
  expect([loaded.size, hasOlder(), await pages.loadMore()]).toEqual([35, false, false]);
});

test('messages that are still loaded from an earlier visit do not stop the way back', async () => {
  const { pages, loaded } = openHistory(100);
  for (let id = 61; id <= 90; id += 1) loaded.add(id);
  // The pages before 91, 81 and 71 bring nothing new, so the same call goes on to the one before
  // 61, which begins at 51.
  expect([await pages.loadMore(), Math.min(...loaded)]).toEqual([true, 51]);
});

test.each(['newer', 'older'] as const)(
  'after a jump, nobody passes over what is missing before an earlier visit, from the %s side',
  async (side) => {
    const { pages, loaded, jumpTo, gaps } = openHistory(100);
    for (let id = 61; id <= 90; id += 1) loaded.add(id);
    jumpTo(20);
    expect(gaps()).toEqual(['61', '91']);
    for (let [id] = gaps(); id; [id] = gaps()) await pages.fillGap(id, side);
    for (let id = 15; id <= 100; id += 1) expect(loaded).toContain(id);
  },
);

test('when all messages before an earlier visit were deleted after a jump, nobody goes on asking for them', async () => {
  const deleted: number[] = [];
  const { pages, loaded, asked, jumpTo, gaps } = openHistory(40, { deleted });
  for (let id = 25; id <= 30; id += 1) loaded.add(id);
  jumpTo(9);
  for (let id = 1; id < 25; id += 1) deleted.push(id);
  for (let look = 0; look < 10; look += 1) await pages.fillGap(gaps()[0] ?? '', 'newer');
  // The page around 25 still has 25 to 30 and leads to 20. The next two are empty, and the last
  // has no cursor. The other seven attempts end without a request.
  expect(asked).toEqual(['around 25', '< 20', '< 10']);
});

test('a failed page is requested again by itself, once for all failures', async () => {
  const { pages, loaded, hasOlder } = openHistory(35, { failures: 2 });
  const look = vi.fn();
  // Changes of the loading flag notify subscribers too, but keep the same array. Only a new array
  // asks the list to look again.
  pages.state.subscribe(({ stretches }, before) => stretches !== before.stretches && look());
  expect([await pages.loadMore(), hasOlder(), loaded.size]).toEqual([false, true, 10]);
  await vi.advanceTimersByTimeAsync(1000);
  // This second failure comes while a look is already planned, so it plans no other.
  expect([await pages.loadMore(), look.mock.calls.length]).toEqual([false, 0]);
  await vi.advanceTimersByTimeAsync(9000);
  expect(look).toHaveBeenCalledTimes(1);
  expect([await pages.loadMore(), loaded.size]).toEqual([true, 20]);
});

test('a service in trouble is asked less and less', async () => {
  const { pages, asked } = openHistory(35, { failures: 1000 });
  pages.state.subscribe(({ stretches }, before) => stretches !== before.stretches && void pages.loadMore());
  await pages.loadMore();
  await vi.advanceTimersByTimeAsync(60_000);
  // The requests come at 0, 2, 6, 14, 30 and 60 seconds. After that the pause stays at 30 seconds,
  // which adds ten in the next 300.
  expect(asked).toHaveLength(6);
  await vi.advanceTimersByTimeAsync(300_000);
  expect(asked).toHaveLength(16);
});

test('after a jump, older messages load before the target, and the gap closes from both sides', async () => {
  const { pages, loaded, jumpTo, gaps } = openHistory(100);
  jumpTo(50);
  await pages.loadMore();
  expect([Math.min(...loaded), gaps()]).toEqual([35, ['91']]);

  await pages.fillGap('91', 'older');
  // From the older side, the page around 55 brings messages up to 60. The newer end of the gap has
  // not moved, so it is still named 91.
  expect([loaded.has(60), loaded.has(61), gaps()]).toEqual([true, false, ['91']]);
  await pages.fillGap('91', 'newer');
  expect([loaded.has(81), loaded.has(80), gaps()]).toEqual([true, false, ['81']]);
  await pages.fillGap('81', 'newer');
  await pages.fillGap('71', 'newer');
  await pages.fillGap('61', 'older');
  expect([loaded.size, gaps()]).toEqual([66, []]);
});

test('a gap also closes when the message before it was deleted', async () => {
  const deleted: number[] = [];
  const { pages, jumpTo, gaps } = openHistory(30, { deleted });
  jumpTo(9);
  deleted.push(14);
  // The request around 14 fails, so the page before 21 is loaded instead. It begins at 11 and
  // overlaps the stretch that ends at 14.
  await pages.fillGap('21', 'older');
  expect(gaps()).toEqual([]);
});

test('a new page that is not connected to the loaded messages leaves a gap', async () => {
  const { pages, readNewest, gaps } = openHistory(30);
  // This page begins at 29 and overlaps the loaded 21 to 30. The one that begins at 51 does not
  // reach back to 38.
  readNewest(38);
  expect(gaps()).toEqual([]);
  readNewest(60);
  expect(gaps()).toEqual(['51']);
  await pages.fillGap('51', 'newer');
  await pages.fillGap('41', 'newer');
  expect(gaps()).toEqual([]);
});

test.each([
  ['a message that the user sent', ({ loaded }: History) => void loaded.add(45)],
  ['a jump to a later message', ({ jumpTo }: History) => jumpTo(45)],
  ['the deletion of all messages', ({ loaded }: History) => loaded.clear()],
])('%s during an outage hides no gap', async (_case, act) => {
  const history = openHistory(30, { own: [45] });
  const { pages, loaded, readNewest, gaps } = history;
  act(history);
  // The stretch has to end at 30 here. If the user's own message 45 counted as its end, 31 to 44
  // would pass for loaded. With no messages left, the end comes from the newest page that was
  // read.
  pages.doubtAll();
  readNewest(60);
  for (let [id] = gaps().slice(-1); id; [id] = gaps().slice(-1)) await pages.fillGap(id, 'newer');
  for (let id = 31; id <= 60; id += 1) expect(loaded).toContain(id);
});

test('who leaves the chat before the connection holds can still read it', () => {
  const { pages, loaded } = openHistory(30);
  pages.doubtAll();
  loaded.add(45);
  // Message 45 came after the doubt, and nobody has checked 31 to 44. The reset drops the
  // stretches, so 45 has to go too, or the next visit could not see that gap.
  pages.reset();
  expect([...loaded]).toEqual([21, 22, 23, 24, 25, 26, 27, 28, 29, 30]);
});

test('an answer for another history changes nothing', async () => {
  const { pages, loaded, hasOlder } = openHistory(35);
  const load = pages.loadMore();
  pages.reset();
  // Nothing older is reported because the reset emptied the stretches, not because the start was
  // reached.
  expect([await load, loaded.size, hasOlder()]).toEqual([false, 10, false]);
});
