/*
 * Lets devices register their push address, offers a test push and connects new messages to the
 * pushes for them. Addresses are checked here before they are stored, since sendPush later parses
 * them without asking again.
 */
import { badRequest } from '../http/api-error.ts';
import { isRecord, readText, requireText } from '../http/read.ts';
import type { Service } from '../service.ts';
import { pushMessages } from './message-pushes.ts';
import { type PushProvider, savePushToken } from './push-tokens.ts';
import { sendPush } from './send-push.ts';
import { vapidKeys } from './vapid-keys.ts';

const PROVIDERS: readonly PushProvider[] = ['fcm', 'webpush', 'webfcm'];

/** The push addresses of devices, and the pushes for new messages. */
export function registerPush(service: Service): void {
  service.route('GET /push/config', () => ({
    webpush: { publicKey: vapidKeys(service).publicKey },
    webfcm: { configured: false },
  }));

  service.route('POST /push/token', ({ user, session, body }) => {
    // Yields the known value itself or undefined, so an unknown provider never reaches the table.
    const provider = PROVIDERS.find((known) => known === body.provider);
    if (!provider) throw badRequest('Неизвестный вид уведомлений');
    const token = requireText(body.token, 'Нет адреса уведомлений', 5000);
    // Only webpush tokens are JSON; the other kinds are stored as they come.
    if (provider === 'webpush' && !isSubscription(token)) throw badRequest('Неверная подписка');
    const deviceId = requireText(body.deviceId, 'Нет устройства', 200);
    savePushToken(service, { userId: user.id, sessionId: session.id, deviceId, provider, token });
  });

  // Waits for all devices and answers with one result for each, so failures are visible to the
  // caller.
  service.route('POST /push/test', async ({ user }) => ({
    results: await sendPush(service, user.id, {
      data: { type: 'test' },
      notification: { title: 'Проверка уведомлений', body: 'Уведомления приходят на это устройство' },
    }),
  }));

  // Only needed for statistics, which this service does not have.
  service.route('POST /notifications/actions', ({ body }) => {
    if (!readText(body.notificationId) && !readText(body.alertId)) throw badRequest('Неизвестное уведомление');
  });

  service.messageHandlers.push((message) => pushMessages(service, message));
}

/**
 * Both keys are needed to encrypt the content for the browser.
 */
function isSubscription(text: string): boolean {
  try {
    // JSON that holds null makes this line throw, which also ends in false.
    const { endpoint, keys } = JSON.parse(text) as Record<string, unknown>;
    return URL.canParse(String(endpoint)) && isRecord(keys) && Boolean(keys.p256dh) && Boolean(keys.auth);
  } catch {
    return false;
  }
}
