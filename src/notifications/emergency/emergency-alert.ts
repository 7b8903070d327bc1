/** An urgent message that takes over the recipient's screen, from a person or from the service. */

import { isRecord, toText, toTrimmedString } from '../../core/text/values';
import { alertEndOf, isOverByClock } from '../push-content/alert-end';
import { ALERT_TITLE_NAMES, BODY_NAMES } from '../push-content/notice-fields';
import { isFlagSet } from '../push-content/push-data';
import { isEmergencyDismissed } from './dismissed-alerts';

const COLORS = ['red', 'blue', 'black', 'grey', 'white', 'yellow', 'green'] as const;

export interface EmergencyAlert {
  /** The id as it was received, sometimes with the prefix "emergency:". */
  id?: string;
  title: string;
  content: string;
  color: (typeof COLORS)[number];
  source: 'user' | 'system';
  senderId?: string;
  senderLogin?: string;
  /** The display name of the sender. */
  senderUsername?: string;
  recipientId?: string;
  locationShare?: AlertLocationShare;
  /**
   * In milliseconds, by this device's clock. Without it the alert stays until the user closes it or the sender withdraws
   * it.
   */
  expiresAt?: number;
  /** Whether the alert was over when it came, if this device's clock is right. Only the service can tell. */
  mayBeOver?: boolean;
  /** The name of the addressed account, on devices with several accounts. */
  accountLabel?: string;
  at?: string;
}

/** Where the moving position of the sender can be seen. */
export interface AlertLocationShare {
  chatId: string;
  messageId: string;
  shareId: string;
  /** An ISO time or milliseconds. */
  expiresAt: string | number;
}

const ID_NAMES = ['id', 'alertId', 'alert_id', 'notificationId', 'notification_id'];
/**
 * Reads an alert of any origin. Returns null for other records, and for alerts that are over or were closed on this
 * device.
 */
export function parseEmergencyAlert(value: unknown): EmergencyAlert | null {
  if (typeof value === 'string') return parseText(value);
  if (!isRecord(value)) return null;
  const read = (...names: string[]) => readText(value, names);
  const isAlert = read('type', 'event')?.toLowerCase() === 'emergency_alert' || isFlagSet(value.emergency);
  const id = read(...ID_NAMES);
  if (!isAlert || (id && isEmergencyDismissed(id))) return null;

  const source = value.source === 'user' ? 'user' : 'system';
  const now = Date.now();
  const expiresAt = alertEndOf(value, now);
  const senderId = read('senderId');
  if (source === 'user' && (!senderId || !expiresAt || expiresAt <= now)) return null;

  const title = read(...ALERT_TITLE_NAMES);
  const content = read(...BODY_NAMES);
  if (!title || !content) return null;
  return {
    id,
    title,
    content,
    color: readColor(read('color', 'theme', 'level')),
    source,
    senderId,
    senderLogin: read('senderLogin'),
    senderUsername: read('senderUsername'),
    recipientId: read('recipientId', 'recipientUserId'),
    locationShare: source === 'user' ? parseLocationShare(value.locationShare) : undefined,
    expiresAt,
    mayBeOver: isOverByClock(value),
    accountLabel: read('accountLabel', 'account_label'),
    at: read('at', 'createdAt', 'created_at'),
  };
}

/** The id of the alert that a record is about. The field has several names. */
export const readAlertId = (value: unknown): string | undefined =>
  isRecord(value) ? readText(value, ID_NAMES) : undefined;

export function parseLocationShare(value: unknown): AlertLocationShare | undefined {
  const share = typeof value === 'string' ? parseJson(value) : value;
  if (!isRecord(share)) return undefined;
  const { shareId, expiresAt } = share;
  const [chatId, messageId] = [toText(share.chatId) ?? '', toText(share.messageId) ?? ''];
  const hasIds = /^\d+$/.test(chatId) && /^\d+$/.test(messageId);
  const isShare = typeof shareId === 'string' && shareId.startsWith('emergency:');
  const isTime = typeof expiresAt === 'string' || typeof expiresAt === 'number';
  if (!hasIds || !isShare || !isTime || Number.isNaN(new Date(expiresAt).getTime())) return undefined;
  return { chatId, messageId, shareId, expiresAt };
}

function parseText(text: string): EmergencyAlert | null {
  const value = parseJson(text);
  return parseEmergencyAlert(
    value === undefined ? { type: 'emergency_alert', title: 'Emergency alert', content: text } : value,
  );
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The first of these fields that is not empty. */
const readText = (record: Record<string, unknown>, names: readonly string[]): string | undefined =>
  names.map((name) => toTrimmedString(record[name])).find(Boolean);

function readColor(name = ''): EmergencyAlert['color'] {
  const color = name.toLowerCase().replace('gray', 'grey');
  return COLORS.find((known) => known === color) ?? 'red';
}
