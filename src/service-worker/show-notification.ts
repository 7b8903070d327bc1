/** Handles a push. Most pushes become a notification. */

import { toText } from '../core/text/values';
import { isOverByClock } from '../notifications/push-content/alert-end';
import { parseInteractiveNotificationFromData } from '../notifications/push-content/interactive-block';
import {
  type PushData,
  pushedAlertId,
  pushKindOf,
  type PushMessage,
  pushText,
  shownPushText,
  titleWithAccount,
  isFlagSet,
} from '../notifications/push-content/push-data';
import { pushKeyOf, pushTagOf } from '../notifications/push-content/push-keys';
import { isMessengerPage } from '../notifications/push-content/notification-links';
import { pushedAlertOf } from '../notifications/push-content/push-records';
import { isAlertOver } from './active-alerts';
import { openWindows, tellPages, tellPagesOfPush } from './pages';
import { releaseNotificationKey, rememberNotificationKey } from './recent-keys';
import { recordNotificationAction } from './report';
import { worker } from './scope';
import { getActiveChatStates, getCurrentUserId } from './worker-state';

const ICON = '/favicon.ico';
const ALARM = [800, 200, 800, 200, 1200];
const BUZZ = [200, 100, 200];

/** Options that browsers support but the types for pages lack. */
interface ShownOptions extends NotificationOptions {
  image?: string;
  vibrate?: number[];
  renotify?: boolean;
  actions?: { action: string; title: string }[];
}

/** Handles a push and never fails, because browsers penalise failed pushes. */
export async function deliverChatNotification(push: PushMessage): Promise<void> {
  try {
    await showChatNotification(push);
  } catch (error) {
    console.warn('[push] no notification was shown', error);
  }
}

async function showChatNotification(push: PushMessage): Promise<void> {
  const { data, notification } = push;
  const block = parseInteractiveNotificationFromData(data);
  const kind = pushKindOf(data, block !== null);
  if (kind === 'emergency-cancel') return withdrawAlert(data);
  if (kind === 'location-request') return;

  const isAlert = kind === 'emergency-alert';
  if (!isAlert && pushText(data, 'chatId')) await tellPagesOfPush('chat-message-hint', data);
  const currentUserId = await getCurrentUserId();
  if (isOwnMessage(data, currentUserId) || (isAlert && (await hasExpired(data, currentUserId)))) return;

  const plainTitle = notification.title || toText(data.title) || block?.title || 'Таво.Чат';
  const title = titleWithAccount(data, plainTitle);
  const body = shownPushText(data, notification.body || toText(data.body) || block?.body || '');
  if (isAlert) {
    const shown = { title: notification.title || plainTitle, body: notification.body || body };
    await tellPages({ type: 'chat-emergency-alert', alert: pushedAlertOf(data, shown) });
  } else if (await shouldSuppressOpenChatPush(data, currentUserId)) return;

  const reservation = pushKeyOf(push, title, body);
  const expiresAt = reservation && rememberNotificationKey(reservation.key, reservation.lifetimeMs);
  if (reservation && expiresAt === null) return;
  const tag = pushTagOf(data, kind, title, body);
  const key = kind === 'reminder' && tag ? undefined : reservation?.key;
  if (await hasVisibleDuplicateNotification(key, tag)) return;

  const isSilent = !isAlert && (isFlagSet(data.silent) || (await isHeardInPage(data, currentUserId)));
  const options: ShownOptions = {
    body,
    icon: ICON,
    badge: ICON,
    tag,
    data: {
      ...data,
      ...(block && { interactiveNotification: JSON.stringify(block) }),
      // The click may come hours later, when the alert is over.
      ...(isAlert && { receivedAt: Date.now() }),
    },
    renotify: isAlert && Boolean(tag),
    requireInteraction: isAlert,
    silent: isSilent,
    ...(block?.image && { image: block.image.url }),
    ...(block?.buttons.length && {
      actions: block.buttons.slice(0, 2).map(({ id, action, title: label }) => {
        return { action: id || action || 'open', title: label || id || 'Открыть' };
      }),
    }),
    ...(!isSilent && { vibrate: isAlert ? ALARM : BUZZ }),
  };
  try {
    await worker.registration.showNotification(title, options);
  } catch (error) {
    // If the same push comes again, it must not count as a duplicate.
    if (reservation && expiresAt !== null) releaseNotificationKey(reservation.key, expiresAt);
    throw error;
  }
  await Promise.all([recordNotificationAction('shown', data), tellPagesOfPush('chat-push-shown', data)]);
}

/** Removes an ended alert from the screen and the pages. Does nothing without an id. */
async function withdrawAlert(data: PushData): Promise<void> {
  const id = pushedAlertId(data);
  if (!id) return;
  for (const notification of await shownNotifications()) {
    if (pushedAlertId(dataOf(notification)) === id) notification.close();
  }
  await tellPages({ type: 'chat-emergency-cancel', alert: { id } });
}

/**
 * Whether a push has brought an alert too late. The clock of this device may be wrong, so the service must confirm it. The
 * service can do so only for the user who is signed in.
 */
async function hasExpired(data: PushData, currentUserId: string): Promise<boolean> {
  const [id, recipientId] = [pushedAlertId(data), pushText(data, 'recipientId')];
  const isForUser = !recipientId || recipientId === currentUserId;
  return isOverByClock(data) && isForUser && id !== '' && (await isAlertOver(id));
}

/** Whether the user has written this message on another device. */
function isOwnMessage(data: PushData, currentUserId: string): boolean {
  const recipientId = pushText(data, 'recipientId');
  const isForUser = !recipientId || recipientId === currentUserId;
  return Boolean(currentUserId) && pushText(data, 'senderId') === currentUserId && isForUser;
}

/** Whether the chat is already visible in a window of the account that the push is for. */
async function shouldSuppressOpenChatPush(data: PushData, currentUserId: string): Promise<boolean> {
  const chatId = pushText(data, 'chatId');
  const records = chatId ? (await getActiveChatStates()).filter((record) => record.chatId === chatId) : [];
  if (records.length === 0) return false;

  const owner = pushText(data, 'recipientId') || currentUserId;
  const visible = (await openWindows()).filter((page) => page.focused || page.visibilityState === 'visible');
  return records.some(({ userId, clientId }) => {
    const isOwners = !owner || !userId || userId === owner;
    return isOwners && visible.some(({ id }) => !clientId || id === clientId);
  });
}

/** Whether the user is looking at a page of the app, which then plays the tone itself. */
async function isHeardInPage(data: PushData, currentUserId: string): Promise<boolean> {
  const recipientId = pushText(data, 'recipientId');
  if (!pushText(data, 'chatId') || (recipientId && recipientId !== currentUserId)) return false;
  return (await openWindows()).some(({ focused, url }) => focused && isMessengerPage(new URL(url).pathname));
}

/** Whether the notification is still on the screen. A restarted worker has forgotten its keys. */
async function hasVisibleDuplicateNotification(key: string | undefined, tag: string | undefined): Promise<boolean> {
  if (!key) return tag !== undefined && (await shownNotifications(tag)).length > 0;
  return (await shownNotifications(tag)).some((notification) => {
    const { title, body, tag: shownTag } = notification;
    return pushKeyOf({ data: dataOf(notification), notification: { tag: shownTag } }, title, body)?.key === key;
  });
}

async function shownNotifications(tag?: string): Promise<Notification[]> {
  try {
    return await worker.registration.getNotifications(tag ? { tag } : {});
  } catch {
    return [];
  }
}

const dataOf = ({ data }: Notification): PushData => (data ?? {}) as PushData;
