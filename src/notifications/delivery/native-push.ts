/** Pushes to the phone shell: asks for the permission, gets the token and registers it with the service. */

import { isRecent } from '../../core/is-recent';
import { makeDeviceId } from '../../core/text/ids';
import { isAndroidApp } from '../../platform/app-kind';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import {
  askPhoneForPushPermission,
  checkNativePushPermission,
  getNativePushDeviceId,
  listenToNativePush,
  requestNativePushToken,
} from '../../platform/phone/push';
import { saveNativePushToken } from './push-accounts';
import type { PushTokenRegistration } from './push-tokens-api';

const ASKED_KEY = 'chat:push-permission-attempted';
const TOKEN_LIMIT_MS = 15_000;
const FRESH_FOR_MS = 300_000;

/**
 * Registers with the phone's push service, now and whenever the token changes. Returns the function that stops this. The
 * user is asked for the permission only once, even after restarts.
 */
export async function registerNativePushTokens(): Promise<() => void> {
  if (!isAndroidApp()) return () => {};
  const stops: (() => void)[] = [];
  try {
    const deviceId = await getDeviceId();
    const stopListening = await listenToNativePush({
      onToken: (token) => void saveNativePushToken(registrationOf(token, deviceId)),
      onTokenError: (message) => console.warn('[push] no token', message),
    });
    stops.push(stopListening);
    if (await ensureNativePushPermission()) await requestNativePushToken();
  } catch (error) {
    console.warn('[push] pushes are not set up', error);
  }
  return () => {
    for (const stop of stops) stop();
  };
}

let refreshedAt = 0;
let refresh: Promise<void> | null = null;

/** Registers the token again, unless this was done in the last minutes. */
export function refreshNativePushToken(): Promise<void> {
  if (!isAndroidApp() || (!refresh && isRecent(refreshedAt, FRESH_FOR_MS))) return Promise.resolve();
  refresh ??= refreshToken().finally(() => {
    refresh = null;
  });
  return refresh;
}

/** Registers the token again at once, because the account has changed or pushes were just allowed. */
export function forceReregisterNativePushToken(): Promise<void> {
  refreshedAt = 0;
  return refreshNativePushToken();
}

async function refreshToken(): Promise<void> {
  try {
    if (!(await ensureNativePushPermission({ ask: false }))) return;
    const deviceId = await getDeviceId();
    const token = await awaitFcmToken();
    if (!token) throw new Error('FCM вернул пустой push-токен');
    await saveNativePushToken(registrationOf(token, deviceId), true);
    refreshedAt = Date.now();
  } catch (error) {
    refreshedAt = 0;
    console.warn('[push] the token is not refreshed', error);
  }
}

/** The push token of this phone, for a user who wants pushes now. Fails with a message for the user. */
export async function getPreferredNativePushToken(): Promise<PushTokenRegistration> {
  if (!isAndroidApp()) throw new Error('Push-токен доступен только в Android-приложении');
  const deviceId = await getDeviceId();
  if (!(await requestNativePushPermission())) throw new Error('Нет разрешения на уведомления');
  const token = await awaitFcmToken();
  if (!token) throw new Error('FCM не вернул push-токен');
  return registrationOf(token, deviceId);
}

/** Asks the user for the permission, even if they were asked before. */
export const requestNativePushPermission = (): Promise<boolean> => ensureNativePushPermission({ force: true });

let question: Promise<boolean> | null = null;

async function ensureNativePushPermission({ ask = true, force = false } = {}): Promise<boolean> {
  const state = await checkNativePushPermission();
  if (state === 'granted') return true;
  if (!ask || state === 'denied') return false;
  if (question) return question;
  if (!force && readLocalValue(ASKED_KEY) === '1') return false;
  storeLocalValue(ASKED_KEY, '1');
  question = askPhoneForPushPermission()
    .then((answer) => answer === 'granted')
    .finally(() => {
      question = null;
    });
  return question;
}

/** Requests the token from the push service and waits for it. */
function awaitFcmToken(): Promise<string> {
  return new Promise((resolve, reject) => {
    let isSettled = false;
    const settle = (finish: () => void) => {
      isSettled = true;
      clearTimeout(timer);
      finish();
      void listening.then((stop) => stop()).catch(() => {});
    };
    const fail = (error: unknown) => settle(() => reject(error));
    const timer = setTimeout(() => fail(new Error('FCM не вернул push-токен (таймаут)')), TOKEN_LIMIT_MS);
    const listening = listenToNativePush({
      onToken: (token) => settle(() => resolve(token)),
      onTokenError: (message) => fail(new Error(message || 'Ошибка регистрации FCM')),
    });
    listening.then(() => (isSettled ? undefined : requestNativePushToken())).catch(fail);
  });
}

const getDeviceId = () => getNativePushDeviceId(() => makeDeviceId('chat'));

const registrationOf = (token: string, deviceId: string): PushTokenRegistration => ({
  token,
  provider: 'fcm',
  deviceId,
  preferred: true,
});
