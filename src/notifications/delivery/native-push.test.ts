/*
 * Runs the token and permission flow against a mocked phone whose listeners the tests call
 * themselves. Each test loads a fresh copy of the module, because the running refresh, the time of
 * the last one and the open question live in module variables. Fake timers stand in for the
 * waiting, and a small map replaces localStorage.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import {
  askPhoneForPushPermission,
  checkNativePushPermission,
  listenToNativePush,
  type PushListeners,
  requestNativePushToken,
} from '../../platform/phone/push';
import { saveNativePushToken } from './push-accounts';

let listeners: PushListeners;

vi.mock('../../platform/app-kind', () => ({ isAndroidApp: () => true, isNativeApp: () => true }));
vi.mock('../../platform/phone/push', () => ({
  checkNativePushPermission: vi.fn(),
  getNativePushDeviceId: async () => 'device',
  listenToNativePush: vi.fn(),
  askPhoneForPushPermission: vi.fn(),
  requestNativePushToken: vi.fn(),
}));
vi.mock('./push-accounts', () => ({ saveNativePushToken: vi.fn(async () => {}) }));

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  });
  vi.mocked(checkNativePushPermission).mockResolvedValue('granted');
  vi.mocked(askPhoneForPushPermission).mockReset().mockResolvedValue('denied');
  vi.mocked(listenToNativePush).mockImplementation(async (given) => {
    listeners = given;
    return () => {};
  });
  // The token comes back through the listener and not as a result, so this works only if the code
  // has begun to listen before it requests.
  vi.mocked(requestNativePushToken).mockImplementation(async () => listeners.onToken?.('token'));
  vi.mocked(saveNativePushToken).mockClear().mockResolvedValue();
});

/** Loads the module as a new start of the app would. */
async function start() {
  vi.resetModules();
  return import('./native-push');
}

it("asks for the permission once, and again only on the user's request", async () => {
  vi.mocked(checkNativePushPermission).mockResolvedValue('prompt');
  const { requestNativePushPermission, refreshNativePushToken } = await start();
  await refreshNativePushToken();
  expect(askPhoneForPushPermission).not.toHaveBeenCalled();
  // The second call finds the question still open and shares its promise, hence two answers from
  // one dialog.
  const answers = await Promise.all([requestNativePushPermission(), requestNativePushPermission()]);
  expect([answers, vi.mocked(askPhoneForPushPermission).mock.calls.length]).toEqual([[false, false], 1]);
  await requestNativePushPermission();
  expect(askPhoneForPushPermission).toHaveBeenCalledTimes(2);
});

it('pauses after a token was registered, but not after a failure', async () => {
  const { forceReregisterNativePushToken, refreshNativePushToken } = await start();
  await Promise.all([refreshNativePushToken(), refreshNativePushToken()]);
  // Two minutes are less than the five for which a registration counts as fresh, so the next
  // refresh does nothing. The parallel calls above shared one run, which leaves one save in total.
  await vi.advanceTimersByTimeAsync(120_000);
  await refreshNativePushToken();
  expect(saveNativePushToken).toHaveBeenCalledTimes(1);

  vi.mocked(saveNativePushToken).mockRejectedValueOnce(new Error('offline'));
  // The forced run makes the second save, which fails and sets the time back to 0. The plain
  // refresh after it is therefore not held back and makes the third.
  await forceReregisterNativePushToken();
  await refreshNativePushToken();
  expect(saveNativePushToken).toHaveBeenCalledTimes(3);
});

it('reports why there is no token', async () => {
  const { getPreferredNativePushToken } = await start();
  vi.mocked(requestNativePushToken).mockImplementationOnce(async () => listeners.onTokenError?.(''));
  await expect(getPreferredNativePushToken()).rejects.toThrow('Ошибка регистрации FCM');

  vi.mocked(requestNativePushToken).mockResolvedValueOnce();
  // The expectation is attached before the clock moves, so the rejection already has a handler
  // when the 15 second limit fires.
  const late = expect(getPreferredNativePushToken()).rejects.toThrow('FCM не вернул push-токен (таймаут)');
  await vi.advanceTimersByTimeAsync(15_000);
  await late;

  vi.mocked(checkNativePushPermission).mockResolvedValue('denied');
  await expect(getPreferredNativePushToken()).rejects.toThrow('Нет разрешения на уведомления');
});
