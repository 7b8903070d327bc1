import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { onSignOut } from '../../core/session';
import { useAuthStore } from '../../core/stores/auth-store';
import type { User } from '../../core/records/user';
import { lockAccount, signOut } from './leave-account';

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

let handlers: (() => void)[];

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('sessionStorage', { setItem: () => undefined });
  vi.stubGlobal('location', { replace: note('start page') });
  steps.length = 0;
  terminateOwnSession.mockReset().mockImplementation(note('session'));
  useAuthStore.setState({ user: { id: '1', name: 'Анна' } as User });
  handlers = [
    onSignOut(async () => {
      await new Promise((resolve) => setTimeout(resolve, 500));
      steps.push('hang up');
    }),
  ];
});

afterEach(() => {
  for (const unregister of handlers) unregister();
});

test('work that needs the session is finished once, before the session ends', async () => {
  const leaving = signOut('1');
  await vi.advanceTimersByTimeAsync(500);
  await leaving;
  expect(steps).toEqual(['hang up', 'session', 'token', 'socket', 'sign-in page']);

  steps.length = 0;
  const locking = lockAccount();
  await vi.advanceTimersByTimeAsync(500);
  await locking;
  expect(steps).toEqual(['hang up', 'lock', 'token', 'socket', 'start page']);
});

test('a sign-out handler that never ends delays the sign-out for three seconds at most', async () => {
  handlers.push(onSignOut(() => new Promise(() => {})));
  const leaving = signOut('1');
  await vi.advanceTimersByTimeAsync(2999);
  expect(steps).toEqual(['hang up']);
  await vi.advanceTimersByTimeAsync(1);
  await leaving;
  expect(steps.at(-1)).toBe('sign-in page');
});

test('after a failed sign-out the user is still signed in, and the next attempt runs every step again', async () => {
  terminateOwnSession.mockRejectedValueOnce(new Error('offline'));
  for (const isRefused of [true, false]) {
    const leaving = signOut('1').catch(() => steps.push('refused'));
    await vi.advanceTimersByTimeAsync(500);
    await leaving;
    expect(steps.slice(0, 2)).toEqual(['hang up', isRefused ? 'refused' : 'session']);
    expect(useAuthStore.getState().user).toEqual(isRefused ? expect.objectContaining({ id: '1' }) : null);
    steps.length = 0;
  }
});
