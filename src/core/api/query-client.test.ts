/*
 * Opens and closes pages on the shared query client by subscribing and unsubscribing real
 * observers, to pin down when it reads again and what is shown meanwhile. The cache outlives each
 * test, so a key used twice needs a clean start. The reachability check is replaced, so the tests
 * decide whether the service answers.
 */
import { notifyManager, QueryObserver } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { ApiError, unansweredError } from './api-errors';
import { ME_QUERY_KEY, outdateQueries, queryClient, readAnew } from './query-client';

const { isReachable } = vi.hoisted(() => ({ isReachable: vi.fn(async () => true) }));
vi.mock('./reachability', () => ({ checkServerReachable: isReachable }));

test('a change during the first answer leads to a second read', async () => {
  const answers: ((value: string) => void)[] = [];
  const observer = new QueryObserver(queryClient, {
    queryKey: ['news'],
    queryFn: () => new Promise<string>((resolve) => answers.push(resolve)),
  });
  const stop = observer.subscribe(() => {});
  // The first read is already cancelled when this call returns, so 'before' is dropped. Without
  // that, a query that has no data yet would join the running read and keep the old answer.
  const isRead = readAnew(['news']);
  answers[0]?.('before');
  await expect.poll(() => answers.length).toBe(2);
  answers[1]?.('after');
  await isRead;
  expect(observer.getCurrentResult().data).toBe('after');
  stop();
});

test('after lost news, what is on screen is read again, but not what is read only once, nor the user', async () => {
  const reads: string[] = [];
  const watch = (name: string, staleTime?: 'static') => {
    const queryFn = async () => reads.push(name);
    return new QueryObserver(queryClient, { queryKey: [name], queryFn, staleTime }).subscribe(() => {});
  };
  const stops = [watch('devices'), watch('form', 'static'), watch(String(ME_QUERY_KEY[0]))];
  const leaveFeed = watch('feed', 'static');
  const leaveFriends = watch('friends');
  await expect.poll(() => queryClient.isFetching()).toBe(0);
  // Closed before the news is lost, these two are only marked as outdated. On the next visit
  // `friends` is read again, but `feed` is not, because 'static' outweighs the mark.
  leaveFeed();
  leaveFriends();
  reads.length = 0;
  await outdateQueries();
  expect(reads).toEqual(['devices']);
  stops.push(watch('feed', 'static'), watch('friends'));
  await expect.poll(() => queryClient.isFetching()).toBe(0);
  expect(reads).toEqual(['devices', 'friends']);
  for (const stop of stops) stop();
  // Later tests use `devices`, `feed` and `friends` again. What is left in the cache could count
  // as fresh for 30 s, and no read would begin.
  queryClient.clear();
});

test('an answer from before the clock was set back does not count as fresh', async () => {
  const read = vi.fn(async () => 'Анна');
  const open = () => new QueryObserver(queryClient, { queryKey: ['readers'], queryFn: read }).subscribe(() => {});
  const close = open();
  await expect.poll(() => queryClient.isFetching()).toBe(0);
  close();
  open()();
  expect(read).toHaveBeenCalledOnce();
  // Only the date changes, one hour back. By age alone the answer would stay fresh for 3600 + 30
  // s, but `unlessFresh` sees a `dataUpdatedAt` in the future and returns 'always'.
  vi.useFakeTimers({ now: Date.now() - 3_600_000, toFake: ['Date'] });
  open()();
  vi.useRealTimers();
  expect(read).toHaveBeenCalledTimes(2);
});

test('what failed to load is asked for when the service answers again, without a storm', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', new EventTarget());
  isReachable.mockResolvedValue(false);
  // Three kinds of failure: no answer for a page that stays open, a refusal, and no answer for a
  // page that is closed before the wait.
  const failing = vi.fn(async (): Promise<string> => Promise.reject(unansweredError('ERR_NETWORK')));
  const refused = vi.fn(async () => Promise.reject(new ApiError('Нет', 403)));
  const closed = vi.fn(async () => Promise.reject(unansweredError('ERR_NETWORK')));
  const watch = (name: string, queryFn: () => Promise<string>) => {
    const observer = new QueryObserver(queryClient, { queryKey: [name], queryFn });
    return { observer, stop: observer.subscribe(() => {}) };
  };
  const devices = watch('devices', failing);
  watch('secret', refused);
  const feed = watch('feed', closed);
  await vi.advanceTimersByTimeAsync(0);
  feed.stop();
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect([failing, refused, closed].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 1]);
  // At most 24 checks in ten minutes, so one per 25 s on average.
  expect(isReachable.mock.calls.length).toBeLessThan(25);

  // The service is back, but not at once for this question.
  isReachable.mockResolvedValue(true);
  window.dispatchEvent(new Event('chat-app-online'));
  await vi.advanceTimersByTimeAsync(0);
  expect(failing).toHaveBeenCalledTimes(2);
  // No second event follows, so the attempt that failed after the first one must lead to another
  // within a minute.
  failing.mockResolvedValue('laptop');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(devices.observer.getCurrentResult().data).toBe('laptop');
  devices.stop();
  vi.useRealTimers();
});

test('a failure stays on screen during attempts that nobody has asked for', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', new EventTarget());
  isReachable.mockResolvedValue(true);
  const attempts: { settle: (answer: Promise<string>) => void; signal: AbortSignal }[] = [];
  const observer = new QueryObserver(queryClient, {
    queryKey: ['friends'],
    queryFn: ({ signal }) => new Promise<string>((settle) => attempts.push({ settle, signal })),
  });
  const shown: string[] = [];
  // As React hears of it.
  const stop = observer.subscribe(notifyManager.batchCalls(() => shown.push(observer.getCurrentResult().status)));
  const failLast = async () => {
    attempts.at(-1)?.settle(Promise.reject(new ApiError('Ошибка сервера', 500)));
    await vi.advanceTimersByTimeAsync(0);
  };
  await failLast();
  shown.length = 0;
  await vi.advanceTimersByTimeAsync(5000);
  await failLast();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(attempts.length).toBe(3);
  // TanStack Query sets a query without data back to 'pending' when a fetch begins. Shown as it
  // is, that would replace the error on screen at the second and third attempt.
  expect(shown).not.toContain('pending');

  // A press shows that the page loads, and no longer waits for the attempt under way.
  const pressed = observer.refetch();
  expect(observer.getCurrentResult().status).toBe('pending');
  // The first two attempts had already failed, the third was under way and is aborted by the
  // press, and the fourth belongs to the press.
  expect(attempts.map(({ signal }) => signal.aborted)).toEqual([false, false, true, false]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(observer.getCurrentResult().status).toBe('pending');
  attempts.at(-1)?.settle(Promise.resolve('Анна'));
  expect((await pressed).data).toBe('Анна');
  stop();
  vi.useRealTimers();
});
