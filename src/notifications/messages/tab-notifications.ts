/**
 * Notifications that a background tab shows itself, when the browser has no pushes or a push does not arrive. The tab
 * first gives the push worker a few seconds to show the message.
 */

import { getMe } from '../../auth/auth-api';
import { emitAppEvent } from '../../core/events';
import type { Settings } from '../../core/records/user';
import { useSettingsStore } from '../../core/stores/settings-store';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isSwitchOn } from '../../core/stores/switches';
import { recordNotificationAudit } from '../notifications-api';
import { chatTag, type NotificationActionReport } from '../push-content/push-keys';
import { areNoticesWanted } from '../settings/do-not-disturb';
import type { MessageNotice } from './message-notice';
import { claimNotice } from './notice-claim';
import { RecentIds } from './recent-ids';

const PUSH_PATIENCE_MS = 3500;
/** Without a push worker the tab waits only for a tab in front, where the user may have noticed the message. */
const TAB_PATIENCE_MS = 300;
const ICON = '/assets/logo.png';

interface ShownNotice {
  notification: Notification;
  messageId: number;
}

const pushedMessages = new RecentIds();
const waiting = new Map<number, { notice: MessageNotice; timer: ReturnType<typeof setTimeout> }>();
/** The last notification of each chat. A later one replaces it on the screen. */
const shown = new Map<string, ShownNotice>();

/** Shows the notification of a message, unless the push worker or another tab shows it first. */
export function notifyUnlessPushed(notice: MessageNotice): void {
  const { messageId } = notice;
  if (!messageId) return show(notice);
  if (pushedMessages.has(messageId)) return;
  dropWaiting(messageId);
  const patience = navigator.serviceWorker?.controller ? PUSH_PATIENCE_MS : TAB_PATIENCE_MS;
  const timer = setTimeout(async () => {
    const settings = (await claimNotice(messageId)) ? await readSettings() : undefined;
    const wanted = waiting.get(messageId);
    dropWaiting(messageId);
    if (settings === undefined || wanted?.timer !== timer || !areNoticesWanted(settings)) return;
    show({ ...wanted.notice, isSilent: wanted.notice.isSilent || !isSwitchOn('notificationSound', { settings }) });
  }, patience);
  waiting.set(messageId, { notice, timer });
}

let reading: Promise<Settings | null> | null = null;

/**
 * The settings as the service has them. No push may have come because the user asked for silence on another page or
 * device, and a page in the background hears nothing of that. Messages of the same moment share the answer, which also
 * keeps their order.
 */
function readSettings(): Promise<Settings | null> {
  reading ??= getMe()
    .then(({ settings }) => settings)
    .catch(() => useSettingsStore.getState().settings)
    .finally(() => {
      reading = null;
    });
  return reading;
}

/** Notes that the push worker has shown this message. */
export function noteShownPush(messageId: number): void {
  if (!messageId) return;
  pushedMessages.add(messageId);
  dropWaiting(messageId);
}

/** Shows the new words of an edited message, without another sound. */
export function correctNotification(notice: MessageNotice): void {
  const { chatId, messageId, body } = notice;
  const wanted = waiting.get(messageId);
  // Only the first news of a message says that its sender wants no sound.
  if (wanted) wanted.notice = { ...wanted.notice, body };
  const seen = shown.get(chatId);
  if (seen?.messageId === messageId && seen.notification.body !== body) show(notice, true);
}

/** Closes the notification of a deleted message. */
export function closeMessageNotification(chatId: string, messageId: number): void {
  dropWaiting(messageId);
  if (shown.get(chatId)?.messageId === messageId) closeShown(chatId);
}

/** Closes the notifications of read messages: all of the chat, or those up to the given message. */
export function closeChatNotifications(chatId: string, upToMessageId = 0): void {
  const isRead = (messageId: number) => !upToMessageId || messageId <= upToMessageId;
  for (const [messageId, { notice }] of waiting) {
    if (notice.chatId === chatId && isRead(messageId)) dropWaiting(messageId);
  }
  if (isRead(shown.get(chatId)?.messageId ?? 0)) closeShown(chatId);
}

/** Closes all notifications when the user signs out. */
export function closeAllNotifications(): void {
  for (const messageId of waiting.keys()) dropWaiting(messageId);
  for (const chatId of shown.keys()) closeShown(chatId);
}

function dropWaiting(messageId: number): void {
  clearTimeout(waiting.get(messageId)?.timer);
  waiting.delete(messageId);
}

function closeShown(chatId: string): void {
  const notification = shown.get(chatId)?.notification;
  shown.delete(chatId);
  notification?.close();
}

function show(notice: MessageNotice, isCorrection = false): void {
  const mayNotify = 'Notification' in window && Notification.permission === 'granted';
  if (!mayNotify || !isSwitchOn('browserNotifications')) return;
  const { chatId, messageId, title, body, isSilent, parentMessageId } = notice;
  closeShown(chatId);
  try {
    const notificationId = messageId ? `message:${chatId}:${messageId}` : '';
    const notification = new Notification(title, {
      body,
      icon: ICON,
      tag: chatTag(chatId, getSignedInUserId()),
      renotify: !isCorrection,
      silent: isCorrection || isSilent || !isSwitchOn('notificationSound'),
      data: { chatId, messageId, notificationId, parentMessageId },
    } as NotificationOptions);
    shown.set(chatId, { notification, messageId });
    report('shown', notificationId);
    notification.addEventListener('click', () => {
      window.focus();
      report('click', notificationId);
      emitAppEvent('chat-notif-click', { chatId, messageId: String(messageId || ''), parentMessageId });
      notification.close();
    });
    notification.addEventListener('close', () => {
      report('closed', notificationId);
      if (shown.get(chatId)?.notification === notification) shown.delete(chatId);
    });
  } catch {
    // Phone browsers allow only the service worker to show notifications.
  }
}

const report = (action: NotificationActionReport['action'], notificationId: string) =>
  void recordNotificationAudit({ notificationId, alertId: '', type: 'message', action, source: 'socket_fallback' });
