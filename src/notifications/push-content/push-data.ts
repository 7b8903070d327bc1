/**
 * Reads the data of a push, for the page and for the service worker. The service uses several names for a field; the
 * first one that is not empty counts.
 */

import { firstTruthyOf, toText } from '../../core/text/values';
import { RECIPIENT_FIELDS } from '../../platform/push-recipient';

export type PushData = Record<string, unknown>;

/** A push, with the texts that its sender wants to show. They take precedence over the texts in the data. */
export interface PushMessage {
  data: PushData;
  notification: { title?: string; body?: string; tag?: string };
}

const NAMES = {
  type: ['type', 'event'],
  chatId: ['chatId', 'chat_id'],
  messageId: ['messageId', 'message_id'],
  notificationId: ['notificationId', 'notification_id'],
  alertId: ['alertId', 'alert_id'],
  /** The user who caused the push. */
  senderId: [
    'senderId',
    'sender_id',
    'fromUserId',
    'from_user_id',
    'senderUserId',
    'sender_user_id',
    'userId',
    'user_id',
  ],
  /** The account that the push is for. Several accounts can share a device. */
  recipientId: RECIPIENT_FIELDS,
  parentMessageId: ['parentMessageId', 'parent_message_id'],
  accountLabel: ['accountLabel', 'account_label'],
  senderName: ['senderName', 'sender_name', 'fromName', 'from_name'],
  noteId: ['noteId', 'note_id'],
  reminderId: ['reminderId', 'reminder_id'],
  actionUrl: ['actionUrl', 'action_url'],
  at: ['at', 'createdAt', 'created_at'],
  shareId: ['shareId', 'share_id'],
  expiresAt: ['expiresAt', 'expires_at'],
} as const;

/** A field of a push as text; empty when the field is missing. */
export const pushText = (data: PushData, field: keyof typeof NAMES): string =>
  toText(firstTruthyOf(data, ...NAMES[field])) ?? '';

export type PushKind =
  | 'emergency-cancel'
  | 'location-request'
  | 'emergency-alert'
  | 'reminder'
  | 'notice'
  | 'interactive'
  | 'message';

/** What a push is about. */
export function pushKindOf(data: PushData, isInteractive: boolean): PushKind {
  const type = pushText(data, 'type');
  const lowerType = type.toLowerCase();
  if (type === 'emergency_cancel') return 'emergency-cancel';
  if (type === 'live_location_refresh') return 'location-request';
  if (lowerType === 'emergency_alert' || isFlagSet(data.emergency)) return 'emergency-alert';
  if (isReminderPush(data)) return 'reminder';
  if (isInteractive) return 'interactive';
  return pushText(data, 'chatId') || lowerType.includes('call') ? 'message' : 'notice';
}

/** A reminder may have an empty id, so the field alone is enough. */
export const isReminderPush = (data: PushData): boolean =>
  pushText(data, 'type').toLowerCase() === 'reminder' ||
  NAMES.reminderId.some((name) => data[name] !== undefined && data[name] !== null);

/** Whether the push announces an ordinary message. An open chat needs no notification for it. */
export const hasMessageType = (data: PushData): boolean =>
  !/emergency|reminder|live_location|call/i.test(pushText(data, 'type'));

export const isFlagSet = (value: unknown): boolean =>
  value === true || value === 'true' || value === '1' || value === 1;

export const HIDDEN_TEXT = 'Новое сообщение';

/** Whether a text must never be shown, because it belongs to a secret chat or is encrypted. */
export function isHiddenText(data: PushData, text: string): boolean {
  const isSecret = String(data.chatKind ?? data.chat_kind ?? '').toLowerCase() === 'secret';
  return isSecret || [data.secure, data.encrypted, data.e2ee].some(isFlagSet) || text.startsWith('E2EE:');
}

/** The text to show. A neutral text replaces a hidden or missing one. */
export const shownPushText = (data: PushData, text: string): string =>
  isHiddenText(data, text) ? HIDDEN_TEXT : text || HIDDEN_TEXT;

/** The name of the account that a push is for. Empty on devices with one account. */
export const pushAccountLabel = (data: PushData): string =>
  isFlagSet(data.multiAccount ?? data.multi_account) ? pushText(data, 'accountLabel').trim() : '';

/** Adds the account name to the title of a browser notification. */
export function titleWithAccount(data: PushData, title: string): string {
  const label = pushAccountLabel(data);
  if (!label || title.includes(`(${label})`) || title.includes(`${label} ->`)) return title;
  return `${label} -> от ${pushText(data, 'senderName').trim() || title}`;
}

/** The id of an alert without the prefix that some senders add. */
export const bareAlertId = (id: string): string => id.replace(/^emergency:/, '');

/** The id of the alert that a push raises or withdraws; empty when the push has none. */
export const pushedAlertId = (data: PushData): string =>
  bareAlertId(pushText(data, 'alertId') || (toText(data.id) ?? ''));
