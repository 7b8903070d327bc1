/*
 * Runs `forceLogout` with the session, account and store modules as they are, and replaces only
 * the token module. Each test starts with a signed-in user and an empty `ended`, which a listener
 * fills with the reasons of the announced ends.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { onAppEvent } from '../events';
import { forceLogout } from './force-logout';
import type { User } from '../records/user';
import { onAccountReset, onSignOut } from '../session';
import { beginAccountSwitch, endAccountSwitch } from '../account/stored-accounts';
import { useAuthStore } from '../stores/auth-store';
import { useChatStore } from '../stores/chat-store';

/**
 * `vi.mock` is moved above the imports, so the function that its factory uses must be created by
 * `vi.hoisted`.
 */
const { clearAuthToken } = vi.hoisted(() => ({ clearAuthToken: vi.fn() }));
vi.mock('../account/auth-token', () => ({ clearAuthToken, getAuthTokenSync: () => null }));

let ended: string[];

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('window', new EventTarget());
  ended = [];
  onAppEvent('chat-session-ended', ({ reason }) => ended.push(reason));
  useAuthStore.setState({ user: { id: '1', name: 'Анна' } as User });
  clearAuthToken.mockReset().mockResolvedValue(undefined);
});

it('ends the session once for all callers, also when a step fails', async () => {
  const order: string[] = [];
  const registered = [
    onSignOut(() => new Promise(() => {})),
    onSignOut(() => {
      throw new Error('no network');
    }),
    onSignOut((kind) => void order.push(kind)),
    onAccountReset(() => new Promise(() => {})),
    onAccountReset(() => void order.push('reset')),
  ];
  // The step is recorded before it fails, so `order` shows that clearing the token was at least
  // attempted.
  clearAuthToken.mockImplementation(async () => {
    order.push('token');
    throw new Error('no store');
  });
  vi.spyOn(useChatStore.getState(), 'setChats').mockImplementation(() => {
    throw new Error('a broken subscriber');
  });

  // The second call comes while the first is running and joins it, so only 'fetch_401' is
  // announced.
  const runs = Promise.all([forceLogout('fetch_401'), forceLogout('http_401')]);
  expect(useAuthStore.getState().user).toBeNull();
  await vi.advanceTimersByTimeAsync(3000);
  await runs;
  // The handlers live in module state. Left registered, the ones that hang or throw would also run
  // in the tests below.
  for (const unregister of registered) unregister();

  expect(order).toEqual(['sign-out', 'token', 'reset']);
  expect(ended).toEqual(['fetch_401']);
});

it('ignores refusals of the previous account, but not the end of the session', async () => {
  beginAccountSwitch();
  // The first three reasons match REFUSED_REQUEST, so the call returns before it starts anything.
  // 'session_ended' matches none of its prefixes.
  for (const reason of ['fetch_401', 'http_423', 'socket_auth_error', 'session_ended']) await forceLogout(reason);
  endAccountSwitch();
  expect(ended).toEqual(['session_ended']);
});

it('a sign-out waits until nothing of the session is left, also when the service ended the session first', async () => {
  let isCleared = false;
  const unregister = onAccountReset(async () => {
    // The delay makes a difference visible: a sign-out that did not wait for this handler would
    // read `isCleared` as false.
    await new Promise((resolve) => setTimeout(resolve, 100));
    isCleared = true;
  });
  void forceLogout('session_ended');
  const leaving = forceLogout('signed_out').then(() => isCleared);
  await vi.advanceTimersByTimeAsync(100);
  unregister();
  expect(await leaving).toBe(true);
});
