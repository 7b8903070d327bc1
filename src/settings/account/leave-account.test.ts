/*
 * Checks the order of steps when a session ends, by having the mocks and a sign-out handler write
 * their names into one shared `steps` array. The session, socket and sign-in modules are replaced,
 * while the code that runs the handlers and ends the session is real. Fake timers make its waits
 * exact, so each test starts an exit without awaiting it and then advances the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pause } from '../../platform/browser/pause';

/**
 * Vitest moves `vi.mock` calls above the imports, so the values their factories use must be
 * created in `vi.hoisted`.
 */
const { steps, note, terminateOwnSession } = vi.hoisted(() => {
  const order: string[] = [];
  const noteStep = (step: string) => async () => void order.push(step);
  return { steps: order, note: noteStep, terminateOwnSession: vi.fn() };
});
vi.mock('../../core/account/auth-token', () => ({
  clearAuthToken: note('token'),
  getAuthTokenSync: () => null,
  removeStoredAccount: async () => undefined,
}));
vi.mock('../../core/connection/socket', () => ({ resetSocket: note('socket') }));
vi.mock('../../auth/auth-api', () => ({ redirectToSso: note('sign-in page') }));
vi.mock('../devices/sessions-api', () => ({ terminateOwnSession, requestAccountLock: note('lock') }));

/** The page of Anna, who is in a call. */
async function openPage() {
  // Gives each page its own module instances, so handlers registered by an earlier page are gone.
  // The imports below must therefore be dynamic and come after it.
  vi.resetModules();
  vi.stubGlobal('window', new EventTarget());
  // `replace` records the path, which is where the final "/" of the lock test comes from.
  vi.stubGlobal('location', { pathname: '/m', search: '', replace: (path: string) => void steps.push(path) });
  vi.stubGlobal('fetch', async () => new Response('talchat-chunk-recovery'));
  const [{ onSignOut }, { useAuthStore }, leaving, { forceLogout }] = await Promise.all([
    import('../../core/session'),
    import('../../core/stores/auth-store'),
    import('./leave-account'),
    import('../../core/connection/force-logout'),
  ]);
  useAuthStore.setState({ user: { id: '1', name: 'Анна' } as never });
  // Takes 500 ms to hang up and returns an undo function, which is expected to run only if the
  // exit fails.
  onSignOut(async () => {
    await pause(500);
    steps.push('hang up');
    return () => steps.push('call again');
  });
  return { ...leaving, onSignOut, forceLogout };
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', new EventTarget());
  vi.stubGlobal('navigator', {});
  // Emptied in place, because the mocks hold a reference to this same array.
  steps.length = 0;
  terminateOwnSession.mockReset().mockImplementation(note('session'));
});

test('work that needs the session is finished once, before the session ends', async () => {
  const { signOut } = await openPage();
  void signOut('1');
  // One millisecond more than the handler's pause of 500.
  await vi.advanceTimersByTimeAsync(501);
  expect(steps).toEqual(['hang up', 'session', 'token', 'socket', 'sign-in page']);

  steps.length = 0;
  const { lockAccount } = await openPage();
  void lockAccount();
  await vi.advanceTimersByTimeAsync(501);
  expect(steps).toEqual(['hang up', 'lock', 'token', 'socket', '/']);
});

test('a sign-out handler that never ends delays the sign-out for three seconds at most', async () => {
  const { signOut, onSignOut } = await openPage();
  onSignOut(() => new Promise(() => {}));
  void signOut('1');
  // At 2999 ms only the finished handler has left a trace; 2 ms later, at 3001, the limit of three
  // seconds has passed and the exit goes on.
  await vi.advanceTimersByTimeAsync(2999);
  expect(steps).toEqual(['hang up']);
  await vi.advanceTimersByTimeAsync(2);
  expect(steps.at(-1)).toBe('sign-in page');
});

test('after a failed sign-out the user is still signed in, and the next attempt runs every step again', async () => {
  // Only the first call is refused; the second falls back to the implementation set in
  // `beforeEach`.
  terminateOwnSession.mockRejectedValueOnce(new Error('offline'));
  const { signOut } = await openPage();
  void signOut('1').catch(() => steps.push('refused'));
  await vi.advanceTimersByTimeAsync(501);
  expect(steps).toEqual(['hang up', 'call again', 'refused']);
  void signOut('1');
  await vi.advanceTimersByTimeAsync(501);
  // Skips the three entries of the failed attempt.
  expect(steps.slice(3)).toEqual(['hang up', 'session', 'token', 'socket', 'sign-in page']);
});

test('news of the end may come before the answer, or instead of it', async () => {
  const { signOut, forceLogout } = await openPage();
  // The forced logout arrives while the request is still open, and the request itself fails 5
  // seconds later. The expected list has no "refused" and each step once, so the late error must
  // neither undo the exit nor repeat it.
  terminateOwnSession.mockImplementation(async () => {
    void forceLogout('session_ended');
    await pause(5000);
    throw new Error('The answer was lost');
  });
  void signOut('1').catch(() => steps.push('refused'));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(steps).toEqual(['hang up', 'token', 'socket', 'sign-in page']);
});
