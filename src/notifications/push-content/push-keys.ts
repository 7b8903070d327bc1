/** Keys that recognise repeated pushes, and tags that decide which notification replaces which. */

import { hashOf } from '../../core/text/hash';
import { bareAlertId, type PushData, type PushKind, type PushMessage, pushText } from './push-data';

const SAME_ID_MS = 120_000;
const SAME_TEXT_MS = 10_000;

interface PushKey {
  key: string;
  /** How long another push with this key counts as a repetition. */
  lifetimeMs: number;
}

/** The key of a push; null when the push has no message, chat or sender. */
export function pushKeyOf({ data, notification }: PushMessage, title: string, text: string): PushKey | null {
  const id = pushText(data, 'notificationId') || pushText(data, 'messageId');
  if (id) return { key: messageKey(id), lifetimeMs: SAME_ID_MS };
  const [chatId, senderId] = [pushText(data, 'chatId'), pushText(data, 'senderId')];
  if (!chatId && !senderId) return null;
  const key = ['fallback', chatId, senderId, notification.tag ?? '', title, text].join(':');
  return { key, lifetimeMs: SAME_TEXT_MS };
}

export const messageKey = (id: string): string => `message:${id}`;

/** The tag of a push's notification. A later notification with the same tag replaces it. */
export function pushTagOf(data: PushData, kind: PushKind, title: string, text: string): string | undefined {
  if (kind === 'emergency-alert') return alertTag(data, title, text);
  const [chatId, reminderId] = [pushText(data, 'chatId'), pushText(data, 'reminderId')];
  if (kind === 'reminder' && reminderId) return reminderTag(reminderId);
  return chatId ? chatTag(chatId, pushText(data, 'recipientId')) : undefined;
}

/** An open page shows the reminder with this tag too, so the push replaces it instead of reminding twice. */
const reminderTag = (reminderId: string): string => `note-reminder-${reminderId}`;

export const chatTag = (chatId: string, recipientId?: string | null): string =>
  recipientId ? `chat-${recipientId}-${chatId}` : `chat-${chatId}`;

function alertTag(data: PushData, title: string, text: string): string {
  const recipientId = pushText(data, 'recipientId');
  const ids = [pushText(data, 'alertId'), pushText(data, 'notificationId'), String(data.id ?? '')];
  const madeId = `legacy-${hashOf(JSON.stringify([recipientId, title, text])).toString(16)}`;
  const id = ids.map((text) => text.trim()).find(Boolean) ?? madeId;
  return `emergency-${recipientId || 'account'}-${id}`;
}

/** What happened to a notification, for the service's statistics. */
export interface NotificationActionReport {
  notificationId: string;
  alertId: string;
  type?: string;
  action: 'shown' | 'click' | 'closed' | 'cancelled' | 'dismiss';
  source: string;
}

/** The ids under which a push is reported. */
export const reportIdsOf = (data: PushData): Pick<NotificationActionReport, 'notificationId' | 'alertId'> => ({
  notificationId: pushText(data, 'notificationId') || pushText(data, 'alertId'),
  alertId: bareAlertId(pushText(data, 'alertId')),
});
