import { notificationCommentPostId } from '../notifications/push-content/notification-links';
import { type PushData, pushText } from '../notifications/push-content/push-data';
import { reportIdsOf } from '../notifications/push-content/push-keys';
import type { PushedMessageIds, WorkerMessage } from '../notifications/push-content/worker-protocol';
import { type PageWindow, worker } from './scope';

/** All open pages of the site, including those of an older worker. Empty if the browser does not list them. */
export async function openWindows(): Promise<PageWindow[]> {
  try {
    return await worker.clients.matchAll({ type: 'window', includeUncontrolled: true });
  } catch {
    return [];
  }
}

export async function tellPages(message: WorkerMessage): Promise<void> {
  for (const page of await openWindows()) page.postMessage(message);
}

/** Tells the pages that a message has arrived, or that its notification is shown. */
export const tellPagesOfPush = (type: 'chat-message-hint' | 'chat-push-shown', data: PushData): Promise<void> =>
  tellPages({ type, ...pushedMessageIds(data) });

export const pushedMessageIds = (data: PushData): PushedMessageIds => ({
  chatId: pushText(data, 'chatId'),
  messageId: pushText(data, 'messageId'),
  notificationId: reportIdsOf(data).notificationId,
  recipientId: pushText(data, 'recipientId'),
  parentMessageId: notificationCommentPostId(data) ?? '',
});
