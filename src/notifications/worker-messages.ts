/** The messages that a page sends to the push worker. */

import { getSignedInUserId } from '../core/stores/signed-in-user';
import type { PageMessage } from './push-content/worker-protocol';

/**
 * Sends a message to the worker now, and again when a worker is surely ready. Receiving a message twice does no harm.
 */
function postToWorker(message: PageMessage, registration?: ServiceWorkerRegistration): void {
  const workers = navigator.serviceWorker;
  if (!workers) return;
  (registration?.active ?? workers.controller)?.postMessage(message);
  void workers.ready.then(({ active }) => active?.postMessage(message));
}

/** Keeps the worker from announcing a message that the user already sees. */
export function suppressMessagePushInServiceWorker(messageId: string): void {
  postToWorker({ type: 'chat-message-seen', messageId });
}

/** Tells the worker which chat the user sees in this window. Null means none. */
export function syncActiveChatToServiceWorker(chatId: string | null): void {
  const userId = getSignedInUserId() ?? '';
  postToWorker({ type: 'chat-active-chat', chatId: chatId ?? '', userId, active: chatId !== null });
}

export function postCurrentUserToWorker(registration?: ServiceWorkerRegistration): void {
  postToWorker({ type: 'chat-current-user', userId: getSignedInUserId() ?? '' }, registration);
}
