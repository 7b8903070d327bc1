/*
 * Checks `isSignedIn` and `gateOf` together, as one answer to what the user sees, in a browser and
 * in the phone shell. The token lives in a shared object that each case sets before it asks,
 * because both functions read it through the mocked module.
 */
import { describe, expect, it, vi } from 'vitest';
import type { User } from '../core/records/user';
import { gateOf, isSignedIn, type SessionState } from './signed-in';

/**
 * Hoisted, because `vi.mock` moves above the imports and its factory needs this object.
 */
const phone = vi.hoisted(() => ({ token: null as string | null }));
vi.mock('../core/account/auth-token', () => ({ getAuthTokenSync: () => phone.token }));

const user = { id: '1', name: 'Анна' } as User;
const block = { typeLabel: 'Блокировка', reasonLabel: 'Спам' };
/**
 * Without a status, the error stands for a request that got no answer.
 */
const failed = (status?: number): Partial<SessionState> => ({ error: Object.assign(new Error('x'), { status }) });
const session = (state: Partial<SessionState>): SessionState => ({
  error: null,
  accountBlock: null,
  isAuthChecking: false,
  ...state,
});

describe.each([
  ['a browser', false],
  ['the phone shell', true],
])('in %s', (_where, isNative) => {
  // With a token, the shell lets a remembered user in even after 403. Only the block, which is
  // checked first, stops them.
  it.each<[string, Partial<SessionState>, inBrowser: string, inShell: string]>([
    ['nothing is known yet', { isAuthChecking: true }, 'loading', 'in'],
    ['the service knows the user', { data: { user } }, 'in', 'in'],
    ['the service cannot be reached', failed(), 'in', 'in'],
    ['the service has a fault', failed(500), 'in', 'in'],
    ['the session was refused', failed(403), 'sign-in', 'in'],
    ['the account is blocked', { ...failed(423), accountBlock: block }, 'blocked', 'blocked'],
  ])('a remembered user, when %s', (_case, state, inBrowser, inShell) => {
    // The stub is not removed here, so the browser cases have to run before those of the shell.
    if (isNative) vi.stubGlobal('androidBridge', {});
    phone.token = isNative ? 'token' : null;
    const screen = isSignedIn(session(state), user) ? 'in' : gateOf(session(state));
    expect(screen).toBe(isNative ? inShell : inBrowser);
  });

  it.each([
    [undefined, 'no-answer'],
    [500, 'no-answer'],
    [401, 'sign-in'],
  ])('somebody whom this device does not know, after the answer %s', (status, gate) => {
    // Clears the token that a shell case before may have left.
    phone.token = null;
    expect(isSignedIn(session(failed(status)), null)).toBe(false);
    expect(gateOf(session(failed(status)))).toBe(gate);
  });
});
