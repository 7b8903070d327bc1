/*
 * Saves one registration for a phone that remembers several accounts, with the shell, the stored
 * sessions and the service all mocked. By default the shell answers null, which leaves the work to
 * the page, so the posted session tokens show who was registered. Strict saves surface failures as
 * messages; the others end as "saved".
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { removeStoredAccount } from '../../core/account/auth-token';
import { ApiError } from '../../core/api/api-errors';
import { configureNativePushRegistration } from '../../platform/phone/push';
import { saveNativePushToken } from './push-accounts';
import { postPushTokenForAccount, type PushTokenRegistration, savePushToken } from './push-tokens-api';

/** Session tokens by account. Account "1" is in use. */
const sessions = vi.hoisted(() => new Map<string, string>());

vi.mock('../../platform/app-kind', () => ({ isAndroidApp: () => true, isNativeApp: () => true }));
vi.mock('../../platform/phone/push', () => ({ configureNativePushRegistration: vi.fn() }));
vi.mock('../../core/account/auth-token', () => ({
  getAuthToken: async () => sessions.get('1') ?? null,
  removeStoredAccount: vi.fn(async () => {}),
}));
vi.mock('../../core/account/stored-accounts', () => ({
  getActiveAccountId: () => '1',
  getStoredAccountAuthToken: async (id: string) => sessions.get(id) ?? null,
  listStoredAccounts: () => [...sessions.keys()].map((id) => ({ id })),
}));
vi.mock('./push-tokens-api', () => ({ postPushTokenForAccount: vi.fn(), savePushToken: vi.fn() }));

const registration: PushTokenRegistration = { token: 't', provider: 'fcm', deviceId: 'd', preferred: true };
const posted = () => vi.mocked(postPushTokenForAccount).mock.calls.map(([, token]) => token);

/** Saves the token and skips the pauses between attempts. */
async function save(strict = false): Promise<string> {
  // Both outcomes become plain strings before the clock moves, so a rejection during the pauses is
  // already handled.
  const outcome = saveNativePushToken(registration, strict).then(
    () => 'saved',
    (error: Error) => error.message,
  );
  // An account that keeps failing pauses for 2 and then 4 seconds, so a minute covers the accounts
  // here, which are handled one after the other.
  await vi.advanceTimersByTimeAsync(60_000);
  return outcome;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.mocked(configureNativePushRegistration).mockReset().mockResolvedValue(null);
  vi.mocked(postPushTokenForAccount).mockReset().mockResolvedValue();
  vi.mocked(savePushToken).mockReset().mockResolvedValue();
  vi.mocked(removeStoredAccount).mockClear();
  sessions.clear();
  // Accounts 1 and 2 share a session, so they count once, under the account in use.
  sessions.set('1', 'one').set('2', 'one').set('3', 'three');
});

it('registers every session of the phone once, or the signed-in user if no session is stored', async () => {
  expect(await save(true)).toBe('saved');
  expect(posted()).toEqual(['one', 'three']);
  sessions.clear();
  vi.mocked(savePushToken).mockRejectedValueOnce(new Error('busy'));
  expect(await save(true)).toBe('saved');
  expect(savePushToken).toHaveBeenCalledTimes(2);
});

it('removes other accounts whose session has ended, but never the account in use', async () => {
  vi.mocked(postPushTokenForAccount).mockRejectedValue(new ApiError('refused', 403));
  expect(await save(true)).toMatch(/^Не удалось зарегистрировать входящие уведомления/);
  // A 403 is final only for an account that is not in use. Session "one" is therefore tried three
  // times, while "three" stops after its first refusal and account 3 is removed.
  expect(posted()).toEqual(['one', 'one', 'one', 'three']);
  expect(vi.mocked(removeStoredAccount).mock.calls).toEqual([['3']]);
  expect(await save()).toBe('saved');
});

it('lets a shell that can register do the work', async () => {
  // Any answer other than null means the shell has taken over, even an unsuccessful one. Only a
  // strict save turns that into an error.
  vi.mocked(configureNativePushRegistration).mockResolvedValue({ registered: false });
  expect(await save()).toBe('saved');
  expect(await save(true)).toBe('Не удалось зарегистрировать push. Повтор запланирован в фоне.');
  vi.mocked(configureNativePushRegistration).mockRejectedValue(new Error('No such plugin'));
  expect(await save(true)).toBe('No such plugin');
  expect(posted()).toEqual([]);
  // When the shell call itself fails, a strict save stops there, but this one falls back to
  // posting from the page.
  expect(await save()).toBe('saved');
  expect(posted()).toEqual(['one', 'three']);
});
