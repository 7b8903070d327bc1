/** The push vendor's own client for browsers. It is loaded only when needed. */

import { PUSH_PROJECT, WEB_FCM_VAPID_KEY } from '../../config';
import { isRecent } from '../../core/is-recent';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isIosDevice } from '../../platform/app-kind';
import { postCurrentUserToWorker } from '../worker-messages';
import { getPushConfig } from './push-config';
import { savePushToken } from './push-tokens-api';
import { isValidVapidKey } from './vapid-key';
import type { WebPushResult } from './web-push';
import { getWebPushDeviceId } from './web-push-device';
import { registerPushWorker } from './worker-registration';

const RENEW_AFTER_MS = 1_800_000;

const loadClient = () => Promise.all([import('@firebase/app'), import('@firebase/messaging')]);

async function startClient() {
  const [{ getApps, initializeApp }, messaging] = await loadClient();
  return messaging.getMessaging(getApps()[0] ?? initializeApp(PUSH_PROJECT));
}

export async function registerWebFcmToken(): Promise<WebPushResult> {
  const config = await getPushConfig();
  const isOtherProject = config && (!config.webfcm.configured || config.webfcm.projectId !== PUSH_PROJECT.projectId);
  if (isOtherProject) return { ok: false, reason: 'Резервный Web FCM не настроен на API' };
  if (!isValidVapidKey(WEB_FCM_VAPID_KEY)) {
    return {
      ok: false,
      reason:
        'Некорректный VAPID-ключ: нужен публичный ключ из Firebase Console -> Cloud Messaging -> Web Push certificates, а не Firebase API key',
    };
  }
  const [, { isSupported, getToken }] = await loadClient();
  if (!(await isSupported())) return { ok: false, reason: 'FCM не поддерживается в этом браузере' };

  const client = await startClient();
  const registration = await registerPushWorker();
  postCurrentUserToWorker(registration);
  const token = await getToken(client, { vapidKey: WEB_FCM_VAPID_KEY, serviceWorkerRegistration: registration });
  if (!token) return { ok: false, reason: 'Не удалось получить FCM-токен' };
  await savePushToken({
    token,
    provider: 'webfcm',
    deviceId: getWebPushDeviceId(token),
    preferred: false,
    userId: getSignedInUserId() ?? undefined,
  });
  return { ok: true, token, provider: 'webfcm' };
}

let renewal: Promise<void> | null = null;
let renewedAt = 0;

/** Registers with the vendor's client in addition to standard web push. */
export function renewBackupWebFcm(): Promise<void> {
  if (isIosDevice()) return Promise.resolve();
  if (!renewal && !isRecent(renewedAt, RENEW_AFTER_MS)) {
    renewedAt = Date.now();
    renewal = renew().finally(() => {
      renewal = null;
    });
  }
  return renewal ?? Promise.resolve();
}

async function renew(): Promise<void> {
  try {
    if ((await registerWebFcmToken()).ok) listenWebFcmForeground();
  } catch (error) {
    renewedAt = 0; // The next call tries again.
    console.warn('[web-push] the second way of pushes is closed', error);
  }
}

let isListening = false;

/** Receives pushes while a page is open. The vendor's worker then passes them to the page. */
export function listenWebFcmForeground(): void {
  if (isListening || !PUSH_PROJECT.apiKey) return;
  isListening = true;
  void (async () => {
    try {
      const [client, [, { onMessage }], { receiveForegroundPush }] = await Promise.all([
        startClient(),
        loadClient(),
        import('../received/foreground-push'),
      ]);
      onMessage(client, ({ data = {}, notification = {} }) => receiveForegroundPush({ data, notification }));
    } catch (error) {
      isListening = false;
      console.warn('[web-push] pushes to open pages stay unheard', error);
    }
  })();
}
