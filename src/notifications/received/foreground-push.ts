/** Pushes that the vendor's client delivers to an open page. */

import { emitAppEvent } from '../../core/events';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { requestOpenNotes } from '../../notes/notes-target';
import { recordNotificationAudit } from '../notifications-api';
import { isForOtherAccount, isFromUser } from '../push-audience';
import { notifiedMessageOf, reminderTargetOf } from '../push-content/notification-links';
import {
  isReminderPush,
  type PushData,
  type PushMessage,
  pushText,
  shownPushText,
  titleWithAccount,
} from '../push-content/push-data';
import { chatTag, type NotificationActionReport, reportIdsOf } from '../push-content/push-keys';
import { keepInteractivePush } from './interactive-notifications';
import { openPushedNotice } from './open-notice';
import { takeReceivedPush } from './received-push';

/**
 * The socket also delivers messages for the account in use. Only messages for other accounts need a notification here.
 */
export function receiveForegroundPush(push: PushMessage): void {
  // This call comes first because it also acts: it hints at the new message to the open chat and
  // raises or cancels alerts. So these happen even for a push that gets no notification below.
  if (takeReceivedPush(push)) return;
  const { data, notification } = push;
  // The account check stands before the call because the call writes to the history. A push for
  // another account must not land there and goes on to the notification instead.
  if (!isForOtherAccount(data) && keepInteractivePush(data, notification)) return;
  // With nobody signed in, a push with any recipient counts as one for another account, hence the
  // first condition. A push without a recipient never does, so it shows nothing.
  const isWanted = getSignedInUserId() && isForOtherAccount(data) && !isFromUser(data);
  if (isWanted && Notification.permission === 'granted') showNotification(push);
}

function showNotification({ data, notification: { title, body } }: PushMessage): void {
  const chatId = pushText(data, 'chatId');
  const shown = new Notification(titleWithAccount(data, title || String(data.title || 'Таво.Чат')), {
    body: shownPushText(data, body || String(data.body ?? '')),
    icon: '/favicon.ico',
    data,
    ...(chatId && { tag: chatTag(chatId, pushText(data, 'recipientId')) }),
  });
  report('shown', data);
  // A click ends in `close()`, so it is reported as 'click' and then as 'closed'.
  shown.addEventListener('close', () => report('closed', data));
  shown.addEventListener('click', () => {
    window.focus();
    report('click', data);
    openPush(data, { title, body });
    shown.close();
  });
}

/**
 * A reminder opens the notes even if it carries a chat id, so it is checked first.
 */
function openPush(data: PushData, shown: PushMessage['notification']): void {
  const chatId = pushText(data, 'chatId');
  if (isReminderPush(data)) requestOpenNotes(reminderTargetOf(data));
  else if (chatId) {
    // Only pushes for another account get here, so the event has to say whose chat it is.
    const recipientId = pushText(data, 'recipientId');
    emitAppEvent('chat-notif-click', { chatId, ...notifiedMessageOf(data), recipientId });
  } else openPushedNotice(data, shown);
}

function report(action: NotificationActionReport['action'], data: PushData): void {
  const type = pushText(data, 'type') || undefined;
  void recordNotificationAudit({ ...reportIdsOf(data), type, action, source: 'web_fcm_foreground' });
}
