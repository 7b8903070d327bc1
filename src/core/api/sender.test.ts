/*
 * Checks that changes go out, and answers to reads are used, only in the name of the signed-in
 * user. A test plays the service: `setOwnerQuestion` sets what happens when the app asks who owns
 * the connection, `awaitOwner()('1')` names the owner, and `doubtOwner` makes that knowledge void.
 * `sentCount` then tells what has left over HTTP or the socket. The mocked socket follows
 * `line.connected`, so a test can break it at a chosen moment. `beforeEach` signs in user 1 and
 * begins in doubt, because the named owner outlives a test.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { pause } from '../../platform/browser/pause';
import { setAuthToken } from '../account/auth-token';
import { awaitOwner, doubtOwner, setOwnerQuestion } from '../connection/connection-owner';
import { usePageEnd } from '../page-end';
import type { User } from '../records/user';
import { useAuthStore } from '../stores/auth-store';
import { apiClient } from './api-client';
import { ApiError } from './api-errors';
import { apiFetch } from './api-fetch';
import { notesApiRequest, profileRequest } from './service-client';
import { emitAsUser } from './sender';
import { socketApiRequest } from './socket-request';

const { emit, line } = vi.hoisted(() => ({ emit: vi.fn(), line: { connected: true } }));
vi.mock('../connection/socket', () => ({
  connectSocket: () => {},
  isSocketConnected: () => line.connected,
  getSocket: () => ({
    // A getter, so that code which holds the socket sees a break that comes later.
    get connected() {
      return line.connected;
    },
    emit,
    // Also calls `emit`, so that requests with an answer count in `sentCount` like plain events.
    timeout: () => ({ emitWithAck: async () => (emit('api:request'), { ok: true, data: 'done' }) }),
  }),
}));

vi.mock('../../platform/phone/secure-store', () => ({
  loadSecureStorage: async () => ({ get: async () => null, set: async () => {}, remove: async () => {} }),
}));

const send = vi.fn<typeof fetch>(async () => Response.json({}));
const signIn = (id: string) => useAuthStore.setState({ user: { id } as User });

beforeEach(() => {
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('fetch', send);
  send.mockClear();
  emit.mockClear();
  line.connected = true;
  signIn('1');
  // This question gets an answer that names nobody, so the owner stays unknown.
  setOwnerQuestion(async () => null);
  doubtOwner();
});

const changes: [string, () => Promise<unknown>][] = [
  ['apiFetch', () => apiFetch('/messages/forward', { method: 'POST', body: '{}' })],
  ['apiClient', () => apiClient.put('/settings', {})],
  ['the profile', () => profileRequest('POST', '/friends/add')],
  ['the notes', () => notesApiRequest('PATCH', '/notes/5')],
  ['the socket', () => socketApiRequest({ method: 'POST', path: '/chats/7/messages' })],
];
/** Without the check of the connection, which is sent in nobody's name. */
const sentCount = () =>
  send.mock.calls.filter(([url]) => !String(url).endsWith('/health')).length + emit.mock.calls.length;

it.each(changes)('a change through %s waits until the service names the user', async (_way, change) => {
  await expect(change()).rejects.toMatchObject({ code: 'ERR_NETWORK', status: undefined });
  expect(sentCount()).toBe(0);

  setOwnerQuestion(async () => awaitOwner()('1'));
  await change();
  expect(sentCount()).toBe(1);
});

it.each(changes)('a change through %s is never sent in the name of another user', async (_way, change) => {
  setOwnerQuestion(async () => awaitOwner()('2'));
  await expect(change()).rejects.toThrow('Request account changed');
  expect(sentCount()).toBe(0);
});

it('an answer from before a possible change of the user does not count', async () => {
  // The function belongs to the moment at which it was taken. A doubt comes in between, so its
  // `'1'` may describe the previous user and is ignored.
  const nameOwner = awaitOwner();
  doubtOwner();
  nameOwner('1');
  emitAsUser('typing:start', {});
  await expect(apiClient.post('/stories')).rejects.toMatchObject({ code: 'ERR_NETWORK' });
  expect(sentCount()).toBe(0);
});

it('a change never waits for the next connection, which may belong to another user', async () => {
  awaitOwner()('1');
  emitAsUser('typing:start', {});
  // `emitAsUser` confirms the sender first and emits in a later step, so the break comes before
  // the event goes out. It is dropped, not kept for later.
  line.connected = false;
  await pause();
  expect(emit).not.toHaveBeenCalled();

  line.connected = true;
  let checks = 0;
  const isWanted = () => {
    checks += 1;
    if (checks === 2) line.connected = false; // The connection breaks while the sender is being confirmed.
    return true;
  };
  // The sender is confirmed, but the socket is gone, so the change takes the other way: one HTTP
  // request and no event.
  await socketApiRequest({ method: 'POST', path: '/chats/7/messages', isWanted });
  expect(emit).not.toHaveBeenCalled();
  expect(send).toHaveBeenCalledOnce();
});

it('without the socket, the service is asked again after a while', async () => {
  awaitOwner()('1');
  line.connected = false;
  await apiClient.post('/stories');
  // Only the date jumps by a minute; the real timers run on. The name from before is then too old,
  // and the new question names nobody.
  vi.useFakeTimers({ now: Date.now() + 60_000, toFake: ['Date'] });
  await expect(apiClient.post('/stories')).rejects.toMatchObject({ code: 'ERR_NETWORK' });
  vi.useRealTimers();
});

it('after a return to the page, what goes over HTTP, there or back, waits until the service has named the user again', async () => {
  awaitOwner()('1');
  let answer = () => {};
  setOwnerQuestion(async () => {
    const nameOwner = awaitOwner();
    await new Promise<void>((resolve) => (answer = resolve));
    nameOwner('2');
  });
  window.dispatchEvent(new Event('focus'));
  const outcomes = Promise.allSettled([notesApiRequest('PATCH', '/notes/5'), notesApiRequest('GET', '/notes')]);
  // The socket is still that of the user.
  await socketApiRequest({ method: 'POST', path: '/chats/7/messages' });
  await socketApiRequest({ path: '/chats' });
  answer();
  const refusal = { reason: { message: 'Request account changed' } };
  expect(await outcomes).toMatchObject([refusal, refusal]);
  // The change waited and was never sent. The read did go out, since it alters nothing, and was
  // refused when its answer came.
  expect(send.mock.calls.map(([, call]) => call?.method)).toEqual(['GET']);
});

it('a service that does not say who is there holds up the changes after a return only once, and shortly', async () => {
  vi.useFakeTimers({ now: Date.now() + 60_000 });
  awaitOwner()('1');
  let answer = () => {};
  setOwnerQuestion(() => new Promise<void>((resolve) => (answer = resolve)));
  window.dispatchEvent(new Event('focus'));
  const note = notesApiRequest('PATCH', '/notes/5');
  await vi.advanceTimersByTimeAsync(3000);
  await note;
  // The clock stands still here: if this change waited too, the test would hang.
  await notesApiRequest('PATCH', '/notes/5');
  expect(send).toHaveBeenCalledTimes(2);
  answer();
  vi.useRealTimers();
});

it('a change waits while the service fails for a moment', async () => {
  // Three failed questions, then `shift` gives `undefined` and the fourth names the user. The
  // repeats must fit into the 5 s below.
  const answers = [503, 408, 500];
  setOwnerQuestion(async () => {
    const status = answers.shift();
    if (status) throw new ApiError('', status);
    awaitOwner()('1');
  });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const change = apiClient.post('/stories');
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  await change;
  expect(sentCount()).toBe(1);
});

it('the last change of a closing page does not wait for an answer, unless another user may have signed in', async () => {
  line.connected = false;
  // The owner is named a minute ago, so the change has to ask again, and that question stays open
  // until the end of the test.
  vi.useFakeTimers({ now: Date.now() - 60_000, toFake: ['Date'] });
  awaitOwner()('1');
  vi.useRealTimers();
  let endQuestion = () => {};
  setOwnerQuestion(() => new Promise((_, reject) => (endQuestion = reject)));
  const change = apiClient.put('/settings', {}, { keepalive: true });
  window.dispatchEvent(new Event('pagehide'));
  await change;
  expect(sentCount()).toBe(1);

  // An old name is enough for a closing page, but a doubt means that somebody else may be there,
  // so this change fails.
  doubtOwner();
  const doubtful = apiClient.put('/settings', {}, { keepalive: true });
  window.dispatchEvent(new Event('pageshow'));
  await expect(doubtful).rejects.toMatchObject({ code: 'ERR_NETWORK' });
  expect(sentCount()).toBe(1);
  endQuestion();
});

it('a phone sends nothing with the token of an account that is being added', async () => {
  vi.stubGlobal('androidBridge', {});
  await setAuthToken('token of 1');
  awaitOwner()('1');
  await apiClient.put('/settings', {});
  expect(sentCount()).toBe(1);

  await setAuthToken('token of 2');
  setOwnerQuestion(async () => awaitOwner()('2'));
  await expect(apiClient.put('/settings', {})).rejects.toThrow('Request account changed');
  expect(sentCount()).toBe(1);
  vi.stubGlobal('androidBridge', undefined);
});

it.each([
  ['apiClient', () => apiClient.get('/chats')],
  ['the socket', () => socketApiRequest({ path: '/chats' })],
])('an answer through %s counts only if nobody else has signed in meanwhile', async (_way, read) => {
  awaitOwner()('1');
  const signInElsewhere = () => void doubtOwner();
  // The doubt arises while the request is under way, after the check that precedes it, so the
  // answer has to be confirmed again.
  send.mockImplementation(async () => (signInElsewhere(), Response.json({})));
  emit.mockImplementation(signInElsewhere);
  setOwnerQuestion(async () => awaitOwner()('1'));
  await read();
  setOwnerQuestion(async () => awaitOwner()('2'));
  await expect(read()).rejects.toThrow('Request account changed');
  // `beforeEach` clears only the calls; the implementation would go on raising doubts in later
  // tests.
  emit.mockReset();
});

it('a service in trouble gets few questions, however many requests wait', async () => {
  vi.useFakeTimers();
  const ask = vi.fn(async () => Promise.reject(new ApiError('', 502)));
  setOwnerQuestion(ask);
  const requests = Array.from({ length: 50 }, () => apiClient.get('/chats').catch(() => null));
  // Longer than the 12 s that a request waits at most, so all 50 have given up by then.
  await vi.advanceTimersByTimeAsync(20_000);
  await Promise.all(requests);
  expect(ask.mock.calls.length).toBeLessThan(8);
  vi.useRealTimers();
});

it('a page that is over sends nothing, and nobody hears of its requests', async () => {
  awaitOwner()('1');
  const outcome = vi.fn();
  send.mockImplementation(async () => {
    usePageEnd.setState({ isOver: true });
    throw new TypeError('Failed to fetch');
  });
  for (const request of [() => apiClient.get('/chats'), ...changes.map(([, change]) => change)]) {
    // These promises stay open, so they cannot be awaited; `pause` gives a wrong outcome time to
    // show.
    request().then(outcome, outcome);
    await pause();
  }
  emitAsUser('typing:start', {});
  await pause();
  expect(outcome).not.toHaveBeenCalled();
  // The one request is the first read, during which the page ends.
  expect(sentCount()).toBe(1);
  usePageEnd.setState({ isOver: false });
});
