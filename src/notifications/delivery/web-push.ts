/** Pushes to browsers. Standard web push comes first. The vendor's own client serves as a backup. */

import { WORKER_MEDIA_CACHE } from '../../core/cache/media-space';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isIosDevice, isInstalledApp, isNativeApp } from '../../platform/app-kind';
import { hasCacheStorage } from '../../platform/browser/cache-storage';
import { requestPermission } from '../../platform/browser/permissions';
import { WEB_PUSH_PUBLIC_KEY } from '../../config';
import { STATE_CACHE, WORKER_URL } from '../push-content/worker-protocol';
import { postCurrentUserToWorker } from '../worker-messages';
import { getPushConfig } from './push-config';
import { savePushToken } from './push-tokens-api';
import { isValidVapidKey, subscribedKey, vapidKeyBytes } from './vapid-key';
import { listenWebFcmForeground, registerWebFcmToken, renewBackupWebFcm } from './web-fcm';
import { getWebPushDeviceId } from './web-push-device';
import { registerPushWorker } from './worker-registration';

export type WebPushResult =
  | { ok: true; token: string; provider: 'webpush' | 'webfcm' }
  /** A message for the user. */
  | { ok: false; reason: string };

let isRegistered = false;

/** Keeps this browser registered. Does nothing until the user has allowed notifications. */
export async function registerWebPush(): Promise<void> {
  if (isNativeApp() || !hasWebPush() || Notification.permission !== 'granted') return;
  try {
    if (isRegistered) postCurrentUserToWorker();
    await register();
  } catch (error) {
    isRegistered = false;
    console.warn('[web-push] registration failed', error);
  }
}

/** Registers this browser at the user's request, and asks for the permission if necessary. */
export async function ensureWebPushToken(): Promise<WebPushResult> {
  if (isNativeApp()) return failed('Не веб-окружение');
  if (!hasWebPush()) return failed('Браузер не поддерживает web push');
  if (Notification.permission === 'denied') return failed('Уведомления заблокированы в браузере');
  const isAllowed =
    Notification.permission === 'granted' || (await requestPermission('notifications').catch(() => null)) === 'granted';
  if (!isAllowed) return failed('Разрешение на уведомления не выдано');
  try {
    const result = await register();
    if (result.ok) {
      listenWebFcmForeground();
      postCurrentUserToWorker();
    }
    return result;
  } catch (error) {
    return failed(describeWebPushError(error));
  }
}

/**
 * Ends the pushes to this browser, and deletes the user's data from the worker and their notifications from the screen.
 * Resolves with the function that starts them again.
 */
export async function endWebPush(): Promise<() => void> {
  const goOn = isRegistered ? () => void registerWebPush() : () => postCurrentUserToWorker();
  isRegistered = false;
  const registration = await navigator.serviceWorker?.getRegistration(WORKER_URL);
  await Promise.allSettled([
    registration && unsubscribe(registration),
    registration && closeNotifications(registration),
    // The worker stores copies of media as long as it knows a user.
    forgetCache(STATE_CACHE).then(() => forgetCache(WORKER_MEDIA_CACHE)),
  ]);
  return goOn;
}

async function unsubscribe({ pushManager }: ServiceWorkerRegistration): Promise<void> {
  await (await pushManager?.getSubscription())?.unsubscribe();
}

async function closeNotifications(registration: ServiceWorkerRegistration): Promise<void> {
  for (const notification of await registration.getNotifications()) notification.close();
}

const forgetCache = async (name: string) => hasCacheStorage() && caches.delete(name);

async function register(): Promise<WebPushResult> {
  const standard = await subscribeWebPush();
  const result = standard.ok || isIosDevice() ? standard : await registerWebFcmToken();
  if (!result.ok) return result;
  isRegistered = true;
  if (result.provider === 'webfcm') listenWebFcmForeground();
  else void renewBackupWebFcm();
  return result;
}

async function subscribeWebPush(): Promise<WebPushResult> {
  const config = await getPushConfig();
  const key = config ? config.publicKey : WEB_PUSH_PUBLIC_KEY;
  if (!key) return failed('Web Push для iPhone не настроен (не задан VITE_WEB_PUSH_PUBLIC_KEY)');
  if (!isValidVapidKey(key)) {
    return failed(
      'Некорректный Web Push VAPID-ключ: нужен публичный base64url-ключ из пары WEB_PUSH_VAPID_PUBLIC_KEY / WEB_PUSH_VAPID_PRIVATE_KEY',
    );
  }
  if (isIosDevice() && !isInstalledApp()) {
    return failed('На iPhone push работает только в приложении, добавленном на экран «Домой»');
  }

  await registerPushWorker();
  const registration = await navigator.serviceWorker.ready;
  postCurrentUserToWorker(registration);
  const existing = await registration.pushManager.getSubscription();
  const isCurrent = existing && subscribedKey(existing) === key.trim();
  if (existing && !isCurrent && !(await existing.unsubscribe())) {
    return failed('Не удалось обновить подписку браузера. Повторите подключение уведомлений.');
  }
  const subscription = isCurrent
    ? existing
    : await registration.pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: vapidKeyBytes(key) });
  if (!subscription) return failed('Не удалось создать Web Push подписку');

  const { endpoint } = subscription;
  await savePushToken({
    token: JSON.stringify(subscription),
    provider: 'webpush',
    deviceId: getWebPushDeviceId(endpoint),
    preferred: true,
    userId: getSignedInUserId() ?? undefined,
  });
  return { ok: true, token: endpoint, provider: 'webpush' };
}

const hasWebPush = () => 'serviceWorker' in navigator && 'Notification' in window && 'PushManager' in window;

const failed = (reason: string): WebPushResult => ({ ok: false, reason });

function describeWebPushError(error: unknown): string {
  const message = error instanceof Error ? error.message : '';
  const isNetwork = error instanceof TypeError || /failed to fetch|load failed|network ?error/i.test(message);
  if (!isNetwork) return message || 'Ошибка регистрации web push';
  return 'Не удалось связаться с сервисом push Google (FCM). Обычно это сеть блокирует googleapis.com — web push в этом браузере недоступен.';
}
