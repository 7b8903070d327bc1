/** The service worker, the only code that runs while no page is open. It shares only messages and caches with pages. */

import { WORKER_MEDIA_CACHE } from '../core/cache/media-space';
import { asRecord, isRecord, toText } from '../core/text/values';
import type { LastWords } from '../notes/saving/last-words';
import { messageKey } from '../notifications/push-content/push-keys';
import type { PushData, PushMessage } from '../notifications/push-content/push-data';
import { addMissingFunctions } from '../platform/browser/missing-functions';
import { handleFetch } from './fetch-handler';
import { handleNotificationClick } from './notification-click';
import { blockNotificationKey } from './recent-keys';
import { recordNotificationAction } from './report';
import { type PageMessageEvent, type PushEvent, worker } from './scope';
import { sendLastWords } from './send-last-words';
import { deliverChatNotification } from './show-notification';
import { listenToVendorPushes } from './vendor-pushes';
import { setActiveChatState, setCurrentUserId } from './worker-state';

const SEEN_FOR_MS = 300_000;

addMissingFunctions();
worker.addEventListener('install', (event) => event.waitUntil(worker.skipWaiting()));
worker.addEventListener('activate', (event) => {
  // With preloading, pages do not have to wait for the start of the worker.
  event.waitUntil(Promise.all([worker.clients.claim(), worker.registration.navigationPreload?.enable()]));
});
worker.addEventListener('fetch', handleFetch);
worker.addEventListener('message', handleServiceWorkerMessage);
worker.addEventListener('notificationclick', (event) => {
  event.waitUntil(handleNotificationClick(event.notification, event.action));
});
worker.addEventListener('notificationclose', (event) => {
  event.waitUntil(recordNotificationAction('closed', (event.notification.data ?? {}) as PushData));
});
worker.addEventListener('push', (event) => {
  const push = parsePushPayload(event);
  if (!push) return;
  // The vendor's client also listens, and would show the same push again.
  event.stopImmediatePropagation();
  event.waitUntil(deliverChatNotification(push));
});
listenToVendorPushes();

/**
 * Reads pushes from our own service, which carry a mark, and pushes of the vendor that contain their own text. The
 * vendor's client would always show the latter. All other pushes go through that client first.
 */
function parsePushPayload({ data: body }: PushEvent): PushMessage | null {
  let payload: unknown;
  try {
    payload = body?.json();
  } catch {
    return null;
  }
  if (!isRecord(payload)) return null;
  const { data, notification, talchatWebPush, fcmMessageId } = payload;
  const isForUs = talchatWebPush === '1' || (fcmMessageId !== undefined && isRecord(notification));
  if (!isForUs) return null;
  // A message such as "1234" may arrive as a number.
  const text = (name: string) => toText(asRecord(notification)[name]);
  return { data: asRecord(data), notification: { title: text('title'), body: text('body'), tag: text('tag') } };
}

/** Handles the messages of pages; see `PageMessage`. */
function handleServiceWorkerMessage(event: PageMessageEvent): void {
  const { data, source } = event;
  if (!isRecord(data)) return;
  const text = (name: string) => toText(data[name]) ?? '';
  switch (data.type) {
    case 'chat-current-user':
      return event.waitUntil(setCurrentUserId(text('userId')));
    case 'chat-active-chat': {
      const chat = { chatId: text('chatId'), userId: text('userId'), active: data.active === true };
      return event.waitUntil(setActiveChatState(chat, source?.id ?? ''));
    }
    case 'chat-message-seen':
      if (text('messageId')) blockNotificationKey(messageKey(text('messageId')), SEEN_FOR_MS);
      return;
    case 'chat-last-words':
      return event.waitUntil(sendLastWords(data.words as LastWords).catch(() => {}));
    case 'chat-clear-media-cache':
      return event.waitUntil(caches.delete(WORKER_MEDIA_CACHE));
  }
}
