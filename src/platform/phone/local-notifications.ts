/** Notifications that the app asks the phone to show, now or later. Browsers have their own notifications. */

import type { LocalNotificationSchema } from '@capacitor/local-notifications';
import { isAndroidApp, isNativeApp } from '../app-kind';
import { listenToShell, loadShellPlugins } from './shell';

/** A changed channel needs a new name: Android never changes the sound and importance of an existing channel. */
const MESSAGE_CHANNEL = 'chat_messages_v4';

interface LocalNotification {
  /** A positive integer below 2³¹. A notification with the same id is replaced. */
  id: number;
  title: string;
  body: string;
  /** If missing, the notification is shown at once. */
  at?: Date;
  /** Returned when the user taps the notification. */
  extra?: Record<string, unknown>;
}

export interface LocalNotificationTap {
  actionId: string;
  notification: { id: number; title: string; body: string; extra: Record<string, unknown> };
}

export async function scheduleLocalNotification({ at, ...notification }: LocalNotification): Promise<void> {
  if (!isNativeApp()) return;
  const { LocalNotifications } = await loadPlugin();
  await createMessageChannel();
  const schedule: LocalNotificationSchema['schedule'] = at && { at, allowWhileIdle: true };
  await LocalNotifications.schedule({ notifications: [{ ...notification, schedule, channelId: MESSAGE_CHANNEL }] });
}

/** Android shows messages and pushes only in an existing channel. Creating the channel again is harmless. */
export async function createMessageChannel(): Promise<void> {
  if (!isAndroidApp()) return;
  const { LocalNotifications } = await loadPlugin();
  await LocalNotifications.createChannel({
    id: MESSAGE_CHANNEL,
    name: 'Сообщения',
    description: 'Новые сообщения и напоминания',
    importance: 5,
    visibility: 0,
    vibration: true,
  });
}

/** Cancels notifications that were not shown yet. */
export async function cancelLocalNotifications(ids: number[]): Promise<void> {
  if (!isNativeApp() || ids.length === 0) return;
  const { LocalNotifications } = await loadPlugin();
  await LocalNotifications.cancel({ notifications: ids.map((id) => ({ id })) });
}

/** The notifications that were not shown yet, also those of an earlier start of the app. */
export async function listPendingNotifications(): Promise<{ id: number; extra: Record<string, unknown> }[]> {
  if (!isNativeApp()) return [];
  const { LocalNotifications } = await loadPlugin();
  const { notifications } = await LocalNotifications.getPending();
  return notifications.map(({ id, extra }) => ({ id, extra: extra ?? {} }));
}

/** Calls the listener for each tap on such a notification. Returns a function that stops it. */
export function onLocalNotificationTap(listener: (tap: LocalNotificationTap) => void): () => void {
  if (!isNativeApp()) return () => {};
  return listenToShell(async () => {
    const { LocalNotifications } = await loadPlugin();
    return LocalNotifications.addListener('localNotificationActionPerformed', ({ actionId, notification }) => {
      const { id, title, body, extra } = notification;
      listener({ actionId, notification: { id, title, body, extra: extra ?? {} } });
    });
  });
}

/** Removes the notifications of a chat up to the given message, because the user has read them. */
export async function clearNativeMessageNotifications(read: {
  owner: string;
  chatId: string;
  messageId: string;
}): Promise<void> {
  if (!isNativeApp()) return;
  const { PushService } = await loadShellPlugins();
  await PushService.clearMessages(read);
}

const loadPlugin = () => import('@capacitor/local-notifications');
