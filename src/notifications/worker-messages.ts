/** The page's side of its talk with the push worker. */

import { getSignedInUserId } from '../core/stores/signed-in-user';
import type { PageMessage } from './worker-protocol';

/**
 * Tells the worker of this page something: now, and once more when a worker is there for sure. Both times at most one
 * thing changes.
 */
export function postToWorker(message: PageMessage, registration?: ServiceWorkerRegistration): void {
  const workers = typeof navigator === 'undefined' ? undefined : navigator.serviceWorker;
  if (!workers) return;
  (registration?.active ?? workers.controller)?.postMessage(message);
  void workers.ready.then(({ active }) => active?.postMessage(message));
}

/** Keeps the worker from showing a message that stands before the user's eyes. */
export function suppressMessagePushInServiceWorker(messageId: string): void {
  postToWorker({ type: 'chat-message-seen', messageId });
}

/** Tells the worker which chat the user sees in this window; null when none. */
export function syncActiveChatToServiceWorker(chatId: string | null): void {
  const userId = getSignedInUserId() ?? '';
  postToWorker({ type: 'chat-active-chat', chatId: chatId ?? '', userId, active: chatId !== null });
}

export function postCurrentUserToWorker(registration?: ServiceWorkerRegistration): void {
  postToWorker({ type: 'chat-current-user', userId: getSignedInUserId() ?? '' }, registration);
}
