/*
 * Exercises how a session token is kept, restored, switched between accounts and ended, with fakes
 * for the phone's stores, the push service and the browser's globals. The fakes live outside the
 * tested modules, so their content outlasts `start`, which loads those modules afresh like a
 * restarted app. `startSignedIn` builds on it and signs users in one after another. The tests then
 * delay, close or alter one of the fakes and look at the token, the stores and the list of
 * accounts.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { User } from '../records/user';

/**
 * Vitest moves `vi.mock` calls to the top of the file, so the state that their factories use is
 * hoisted as well.
 */
const phone = vi.hoisted(() => ({
  secure: new Map<string, string>(),
  preferences: new Map<string, string>(),
  removeNativePushAccount: vi.fn<(id?: string) => Promise<void>>(),
  isKeyStoreClosed: false,
}));

vi.mock('../../platform/phone/secure-store', () => ({
  loadSecureStorage: async () => ({
    get: async (key: string) => {
      // Only reading fails while the key store is closed. Writing and removing still work.
      if (phone.isKeyStoreClosed) throw new Error('Locked');
      return phone.secure.get(key) ?? null;
    },
    set: async (key: string, value: string) => void phone.secure.set(key, value),
    remove: async (key: string) => void phone.secure.delete(key),
  }),
}));
vi.mock('../../platform/phone/preferences', () => ({
  readPreference: async (key: string) => phone.preferences.get(key) ?? null,
  removePreference: async (key: string) => void phone.preferences.delete(key),
}));
vi.mock('../../platform/phone/push', () => ({ removeNativePushAccount: phone.removeNativePushAccount }));

const YEAR = 365 * 24 * 60 * 60 * 1000;
const NOW = Date.parse('2025-06-01T12:00:00Z');
const anna = { id: '1', name: 'Анна', username: 'anna' } as User;
/**
 * Has neither a name nor a username, so the list must fall back to 'Account'.
 */
const boris = { id: '2', name: '', username: '' } as User;

let cookie: string;

beforeEach(() => {
  // The clock stands still unless a test moves it, so expiry times can be checked to the
  // millisecond.
  vi.useFakeTimers({ now: NOW });
  phone.secure.clear();
  phone.preferences.clear();
  // One test leaves a promise here that never settles. Later tests need an answer again.
  phone.removeNativePushAccount.mockResolvedValue();
  const local = new Map<string, string>();
  cookie = '';
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('location', new URL('https://app.chat.example/'));
  vi.stubGlobal('document', {
    get cookie() {
      return cookie;
    },
    set cookie(text: string) {
      // Understands nothing but removal for the parent domain, and ignores other writes. Tests set
      // a cookie by assigning the variable directly.
      if (text.includes('max-age=0; domain=chat.example')) cookie = '';
    },
  });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => local.get(key) ?? null,
    setItem: (key: string, value: string) => void local.set(key, value),
    removeItem: (key: string) => void local.delete(key),
  });
  // An empty object is enough for the tested code to take this for the phone shell.
  vi.stubGlobal('androidBridge', {});
});

/** A new start of the app, which keeps only what was stored. */
async function start() {
  // Drops the loaded modules and with them every token in memory. Both imports follow the same
  // reset, so they share one new state.
  vi.resetModules();
  return { ...(await import('./auth-token')), ...(await import('./stored-accounts')) };
}

async function startSignedIn(...users: [user: User, token: string][]) {
  const app = await start();
  for (const [user, token] of users) {
    await app.prepareForNewAccountLogin();
    await app.setAuthToken(token);
    await app.rememberCurrentAccount(user);
    // Keeps two sign-ins from having the same time. The last user in the list stays the active
    // one.
    vi.advanceTimersByTime(1000);
  }
  return app;
}

describe('the session in the phone shell', () => {
  it('survives a restart, for a year', async () => {
    await (await start()).setAuthToken('token-a');
    const app = await start();
    // The secure store answers only asynchronously, so the synchronous getter knows nothing until
    // `getAuthToken` has read the token once.
    expect(app.getAuthTokenSync()).toBeNull();
    expect(await app.getAuthToken()).toBe('token-a');
    expect(app.getAuthTokenSync()).toBe('token-a');

    // No time has passed since the token was stored, so this is exactly the moment of expiry,
    // which already counts as expired. Reading then also empties the store.
    vi.advanceTimersByTime(YEAR);
    expect(app.getAuthTokenSync()).toBeNull();
    expect(await app.getAuthToken()).toBeNull();
    expect(phone.secure.size).toBe(0);
  });

  // The limits lie one millisecond apart: `NOW + 1` is still valid and `NOW` is not. A damaged
  // expiry counts as expired, not as missing.
  it.each([
    ['no expiry', undefined, 'old'],
    ['a valid expiry', String(NOW + 1), 'old'],
    ['a past expiry', String(NOW), null],
    ['a damaged expiry', 'soon', null],
  ])('takes over the token of an old version with %s', async (_case, expiresAt, expected) => {
    phone.preferences.set('chat-auth-token', 'old');
    if (expiresAt) phone.preferences.set('chat-auth-token-expires-at', expiresAt);
    expect(await (await start()).getAuthToken()).toBe(expected);
    // The old place is emptied in each case, also when the token is refused.
    expect(phone.preferences.size).toBe(0);
    expect(phone.secure.get('chat-auth-token') ?? null).toBe(expected);
  });

  it('is found again when the key store was closed for a moment', async () => {
    await startSignedIn([anna, 'token-a']);
    phone.isKeyStoreClosed = true;
    const app = await start();
    // A failed read looks like no session here, but it must be neither remembered nor followed by
    // a removal: the same `app` finds the token once the store opens.
    expect(await app.getAuthToken()).toBeNull();
    await expect(app.getStoredAccountAuthToken('1')).rejects.toThrow('Locked');
    phone.isKeyStoreClosed = false;
    expect(await app.getAuthToken()).toBe('token-a');
    expect(app.getActiveAccountId()).toBe('1');
  });

  it('stays ended when a read was under way', async () => {
    await (await start()).setAuthToken('token-a');
    const app = await start();
    // Not awaited, so the session ends while the read is still on its way. Its late result must
    // reach neither the caller nor the memory.
    const reading = app.getAuthToken();
    await app.clearAuthToken();
    expect(await reading).toBeNull();
    expect(app.getAuthTokenSync()).toBeNull();
  });

  it('stays ended when a write was under way', async () => {
    const app = await startSignedIn([anna, 'token-a']);
    const writing = app.setAuthToken('token-b');
    await app.clearAuthToken();
    await writing;
    // A new start sees only what was stored, so this shows that the late write left no 'token-b'
    // behind.
    expect(await (await start()).getAuthToken()).toBeNull();
  });

  it('ends even when the push service fails or never answers', async () => {
    const app = await startSignedIn([anna, 'token-a']);
    phone.removeNativePushAccount.mockReturnValue(new Promise(() => {}));
    const clearing = app.clearAuthToken();
    // The token must leave the memory at once, before the push service has answered.
    expect(app.getAuthTokenSync()).toBeNull();
    // After three seconds the wait for the push service must be over, or `clearing` would never
    // settle. The async variant also lets promise callbacks run between timers.
    await vi.advanceTimersByTimeAsync(3000);
    await clearing;
    expect(phone.removeNativePushAccount).toHaveBeenCalledWith('1');
    expect(phone.secure.size).toBe(0);
    expect(app.listStoredAccounts()).toEqual([]);
  });
});

describe('several accounts', () => {
  it('are switched without mixing their tokens', async () => {
    const app = await startSignedIn([anna, 'token-a'], [boris, 'token-b']);
    expect(app.listStoredAccounts().map(({ id, name }) => [id, name])).toEqual([
      ['2', 'Account'],
      ['1', 'Анна'],
    ]);

    app.beginAccountSwitch();
    await app.switchStoredAccount('1');
    // Without the guard between the begin and the end of a switch, this would put Anna's token
    // under the account of Boris.
    await app.rememberCurrentAccount(boris); // A late answer about the previous account.
    app.endAccountSwitch();
    expect(app.getAuthTokenSync()).toBe('token-a');
    expect(app.listStoredAccounts()[0]?.id).toBe('1');
    expect(await app.getStoredAccountAuthToken('2')).toBe('token-b');

    // Ends only the active account '1'. The other one stays in the list with its own token.
    await app.clearAuthToken();
    expect(app.listStoredAccounts().map(({ id }) => id)).toEqual(['2']);
    expect(await app.getStoredAccountAuthToken('2')).toBe('token-b');
  });

  it('cannot be switched to without a valid token', async () => {
    const app = await startSignedIn([anna, 'token-a'], [boris, 'token-b']);
    await expect(app.switchStoredAccount('3')).rejects.toThrow('account_token_missing');
    // The clock is already two seconds past `NOW` after two sign-ins, so this account has expired.
    // The failed switch removes it from the list and leaves the current session as it was.
    phone.secure.set('chat-auth-token-expires-at:account:1', String(NOW));
    await expect(app.switchStoredAccount('1')).rejects.toThrow('account_token_expired');
    expect(app.listStoredAccounts().map(({ id }) => id)).toEqual(['2']);
    expect(app.getAuthTokenSync()).toBe('token-b');
  });

  it('fall back to the plain token when the active account has none', async () => {
    await startSignedIn([anna, 'token-a']);
    // Removes only the token stored under the account. The copy under the plain key remains, and
    // the session goes on without an active account.
    phone.secure.delete('chat-auth-token:account:1');
    const app = await start();
    expect(await app.getAuthToken()).toBe('token-a');
    expect(app.getActiveAccountId()).toBeNull();
  });
});

describe('a session cookie in the phone shell', () => {
  it('signs in when nobody is signed in, but never replaces the valid token of an active account', async () => {
    const app = await start();
    cookie = 'theme=dark; TavToken=from%20cookie; x=1';
    app.syncTokenFromCookie();
    expect(app.getAuthTokenSync()).toBe('from cookie');

    // From here on an account is active, so the different cookie below must be ignored.
    await app.rememberCurrentAccount(anna);
    cookie = 'TavToken=other';
    app.syncTokenFromCookie();
    expect(app.getAuthTokenSync()).toBe('from cookie');
    // The last escape is cut short, and `decodeURIComponent` throws on it. Even with `force`, such
    // a value must not replace the token.
    cookie = 'TavToken=%E0%A4%A';
    app.syncTokenFromCookie({ force: true });
    expect(app.getAuthTokenSync()).toBe('from cookie');
  });

  it('does not outlive the session', async () => {
    const app = await startSignedIn([anna, 'token-a']);
    // If this cookie survived, the next sync would sign the user in again.
    cookie = 'TavToken=token-a';
    await app.clearAuthToken();
    expect(cookie).toBe('');
    app.syncTokenFromCookie();
    expect(app.getAuthTokenSync()).toBeNull();
  });
});

it('keeps no token in a browser', async () => {
  // Set before `start`, so the new modules find a browser from the beginning.
  vi.stubGlobal('androidBridge', undefined);
  const app = await start();
  // Setting a token must also clear this remnant, although the new token itself is not kept.
  localStorage.setItem('chat-auth-token', 'left by an old version');
  await app.setAuthToken('token-a');
  expect(await app.getAuthToken()).toBeNull();
  expect(localStorage.getItem('chat-auth-token')).toBeNull();
  expect(phone.secure.size).toBe(0);
  await expect(app.switchStoredAccount('1')).rejects.toThrow('multi_account_native_only');
});
