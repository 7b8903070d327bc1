/** Handles taps on the phone's notifications. A notification may belong to another account than the one in use. */

import { lossByLeaving } from '../../auth/loss-by-leaving';
import { openAccount } from '../../auth/open-account';
import { liveSession } from '../../calls/call-store';
import { minimizeCall } from '../../calls/minimize-call';
import { emitAppEvent } from '../../core/events';
import { endOpening } from '../../core/opening';
import { requestOpenNotes } from '../../notes/notes-target';
import { pause } from '../../platform/browser/pause';
import type { LocalNotificationTap } from '../../platform/phone/local-notifications';
import { confirmAction } from '../../ui/layers/confirm-action';
import { closeCovers } from '../../ui/layers/covers';
import type { NativePushTap } from '../../platform/phone/push';
import { raiseAlert } from '../emergency/raise-alert';
import { recordNotificationAudit } from '../notifications-api';
import { isForOtherAccount } from '../push-audience';
import { parseInteractiveNotificationFromData, pressedAction } from '../push-content/interactive-block';
import { interactiveChatId } from '../push-content/interactive-links';
import {
  notificationChatUrl,
  notifiedMessageOf,
  reminderTargetOf,
  reminderUrl,
} from '../push-content/notification-links';
import { isReminderPush, type PushData, pushKindOf, type PushMessage, pushText } from '../push-content/push-data';
import { reportIdsOf } from '../push-content/push-keys';
import { clickedAlertOf, pushedNoticeOf } from '../push-content/push-records';
import { runInteractivePush } from './interactive-notifications';
import { openPushedNotice } from './open-notice';

/** Handles a tap on a notification that the app itself has shown. */
export function handleLocalNotificationTap({ notification: { title, body, extra } }: LocalNotificationTap): void {
  reportNotificationClick(extra, 'local_notification');
  void openPush(extra, { title, body });
}

export function handleNativePushTap({ actionId, notification }: NativePushTap): void {
  const { title, body } = notification;
  const data = (notification.data ?? {}) as PushData;
  reportNotificationClick(data, 'push_notification');
  void openPush(data, { title, body }, actionId);
}

async function openPush(data: PushData, shown: PushMessage['notification'], actionId = ''): Promise<void> {
  const chatId = pushText(data, 'chatId');
  const block = parseInteractiveNotificationFromData(data);
  if (pushKindOf(data, block !== null) === 'emergency-alert') {
    // The addressee's account loads its own alerts when it opens. Where the user would have to be asked before, the
    // alert is shown at once.
    const raise = () => raiseAlert(clickedAlertOf(data, shown));
    if (lossByChanging() || !(await openAsAddressee(data, '/m', raise))) raise();
  } else if (isReminderPush(data)) {
    const target = reminderTargetOf(data);
    if (!(await openAsAddressee(data, reminderUrl(target)))) requestOpenNotes(target);
  } else if (block) {
    const placeId = interactiveChatId(block, pressedAction(block, actionId)) ?? chatId;
    if (!(await openAsAddressee(data, notificationChatUrl(placeId, {})))) runInteractivePush(data, shown, actionId);
  } else if (chatId) {
    if (await openAsAddressee(data, notificationChatUrl(chatId, data))) return;
    emitAppEvent('chat-notif-click', { chatId, ...notifiedMessageOf(data) });
  } else {
    const { actionUrl } = pushedNoticeOf(data, shown);
    const isPage = actionUrl.startsWith('/');
    if (!isPage || !(await openAsAddressee(data, actionUrl))) openPushedNotice(data, shown);
  }
}

/**
 * Opens the account that the push was for, if it is not in use. Returns false if the push belongs to the account in use.
 * Nothing of another account may open here, because the user would answer in the wrong name.
 */
async function openAsAddressee(data: PushData, path: string, onFailure?: () => void): Promise<boolean> {
  if (!isForOtherAccount(data)) {
    endOpening();
    return false;
  }
  const loss = lossByChanging();
  if (loss && !(await askToChange(loss))) return true;
  if (!(await openAccount(pushText(data, 'recipientId'), path))) onFailure?.();
  return true;
}

/** What the user would lose, in sentences. Closes what lies above the panes and has no text. */
function lossByChanging(): string {
  // The large screen of a call would close too. It only gives way to the question.
  const enlargeCall = minimizeCall();
  const hasWritten = !closeCovers();
  enlargeCall();
  const first = liveSession() ? 'Переход завершит звонок.' : hasWritten && 'Окно, в котором вы пишете, закроется.';
  return [first, lossByLeaving()].filter(Boolean).join(' ');
}

async function askToChange(loss: string): Promise<boolean> {
  // A question that was just closed has to disappear before the next one.
  await pause();
  const enlargeCall = minimizeCall();
  const isAgreed = await confirmAction(`Уведомление пришло на другой аккаунт. ${loss}`, 'Перейти');
  if (!isAgreed) enlargeCall();
  return isAgreed;
}

function reportNotificationClick(data: PushData, source: string): void {
  const type = pushText(data, 'type') || undefined;
  void recordNotificationAudit({ ...reportIdsOf(data), type, action: 'click', source });
}
