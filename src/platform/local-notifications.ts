/** Notifications that the app itself asks the phone to show, now or later. A browser has its own kind. */

import type { LocalNotificationSchema } from '@capacitor/local-notifications';
import { isAndroidApp, isNativeApp } from './app-kind';
import { listenToShell, loadShellPlugins } from './shell';

/** New versions of the channel get a new name: Android keeps the sound and weight of a channel for ever. */
const MESSAGE_CHANNEL = 'chat_messages_v4';

export interface LocalNotification {
  /** A positive whole number below 2³¹; the same id replaces the notification. */
  id: number;
  title: string;
  body: string;
  /** Shown at once without it. */
  at?: Date;
  /** Handed back when the user taps the notification. */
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

/** Android shows a message only in an existing channel, those of the push service too. Repeating it is harmless. */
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

/** Takes back notifications that have not been shown yet. */
export async function cancelLocalNotifications(ids: number[]): Promise<void> {
  if (!isNativeApp() || ids.length === 0) return;
  const { LocalNotifications } = await loadPlugin();
  await LocalNotifications.cancel({ notifications: ids.map((id) => ({ id })) });
}

/** Tells of every tap on one of these notifications; returns the function that stops it. */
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

/** Removes the notifications of a chat's messages up to the given one, which have now been read. */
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
