/** Handles pushes that reach the phone while the app is open. */

import { refreshLiveLocationFromRemoteRequest } from '../../location/live-location';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { notificationId as reminderNotificationId } from '../../notes/note-reminders';
import { scheduleLocalNotification } from '../../platform/phone/local-notifications';
import { isForOtherAccount, isFromUser } from '../push-audience';
import {
  pushAccountLabel,
  type PushData,
  pushKindOf,
  type PushMessage,
  pushText,
  shownPushText,
} from '../push-content/push-data';
import { keepInteractivePush } from './interactive-notifications';
import { takeReceivedPush } from './received-push';

const MAX_ID = 2_147_483_647;

export async function receiveNativePush(push: PushMessage): Promise<void> {
  const { data } = push;
  if (pushKindOf(data, false) === 'location-request') return answerLocationRequest(data);
  if (takeReceivedPush(push)) return;
  if ((await showForegroundPushNotification(push)) || isFromUser(data) || isForOtherAccount(data)) return;
  keepInteractivePush(data, push.notification);
}

async function answerLocationRequest(data: PushData): Promise<void> {
  const [chatId, shareId] = [pushText(data, 'chatId'), pushText(data, 'shareId')];
  if (!chatId || !shareId || !pushText(data, 'expiresAt')) return;
  await refreshLiveLocationFromRemoteRequest(chatId, shareId).catch(() => {
    // The service tells the person who asked that no new position came.
  });
}

/** Shows a notification for the device's other accounts. Messages for the account in use come over the socket. */
async function showForegroundPushNotification({ data, notification }: PushMessage): Promise<boolean> {
  if (data.nativeDisplayed === 'true') return true;
  if (!getSignedInUserId() || !isForOtherAccount(data) || isFromUser(data)) return false;
  const title = notification.title || String(data.title || 'Таво.Чат');
  const label = pushAccountLabel(data);
  try {
    await scheduleLocalNotification({
      id: notificationIdOf(data),
      title: label && !title.includes(label) ? `${title} · ${label}` : title,
      body: shownPushText(data, notification.body || String(data.body ?? '')),
      extra: { ...data, chatId: pushText(data, 'chatId') },
    });
    return true;
  } catch {
    return false;
  }
}

/** Android needs a positive integer of 31 bits, but message ids can be larger. */
function notificationIdOf(data: PushData): number {
  // The phone rings by itself too. With the same number, both are one notification.
  const reminderId = pushText(data, 'reminderId');
  if (reminderId) return reminderNotificationId(reminderId);
  const messageId = pushText(data, 'messageId');
  const id = /^\d+$/.test(messageId) ? Number(BigInt(messageId) % BigInt(MAX_ID)) : 0;
  return id || Math.max(1, Date.now() % MAX_ID);
}
