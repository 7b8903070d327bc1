import { randomUUID } from 'node:crypto';
import type { Origin } from '../realtime/hub.ts';
import type { Service } from '../service.ts';
import { sendPush } from './send-push.ts';

/** An emergency alert to one person, or by the service to everybody. */
export interface AlertRow {
  /** Never used twice: devices remember which alerts were closed. */
  id: string;
  title: string;
  content: string;
  color?: string;
  source: 'user' | 'system';
  senderId?: number;
  recipientId?: number;
  /** By what the sender's device knows its request again. */
  requestId?: string;
  at: string;
  /** In milliseconds. Without it the alert lasts until it is withdrawn. */
  expiresAt?: number;
  /** The recipient has closed it, or the service has withdrawn it. */
  isOver?: boolean;
  locationShare?: { chatId: string; messageId: string; shareId: string; expiresAt: string };
}

export const alerts = (service: Service) => service.state.table<string, AlertRow>('alerts');

export const isPending = ({ recipientId, expiresAt, isOver }: AlertRow, userId: number): boolean =>
  !isOver && (!recipientId || recipientId === userId) && (!expiresAt || expiresAt > Date.now());

/** The alert as its recipient gets it; a field without a value is left out, since an empty text would hide it. */
export function recordOf(service: Service, row: AlertRow) {
  const { id, title, content, source, recipientId, expiresAt, locationShare, at } = row;
  const sender = service.users.get(row.senderId ?? 0);
  return {
    type: 'emergency_alert',
    id,
    title,
    content,
    color: row.color ?? 'red',
    source,
    ...(sender && { senderId: String(sender.id), senderUsername: sender.username, senderLogin: sender.login }),
    ...(recipientId && { recipientId: String(recipientId) }),
    expiresAt,
    locationShare,
    at,
  };
}

/** Raises an alert on all devices of its recipients. No wish for quiet holds it back: they have allowed it by itself. */
export function announceAlert(service: Service, row: AlertRow): void {
  const { id, locationShare, ...alert } = recordOf(service, row);
  for (const userId of recipientsOf(service, row)) {
    service.hub.emit(userId, 'emergency:alert', { id, locationShare, ...alert });
    void sendPush(service, userId, {
      data: { ...alert, alertId: id, locationShare: locationShare && JSON.stringify(locationShare) },
      notification: {
        title: `${alert.senderUsername ?? 'Таво.Чат'}: аварийная тревога`,
        body: `${alert.title}. ${alert.content}`,
      },
    });
  }
}

/** Raises an alert of the service itself. */
export function raiseSystemAlert(
  service: Service,
  alert: Pick<AlertRow, 'title' | 'content' | 'recipientId'>,
): AlertRow {
  const row: AlertRow = { ...alert, id: randomUUID(), source: 'system', at: new Date().toISOString() };
  alerts(service).set(row.id, row);
  announceAlert(service, row);
  return row;
}

/** Takes an alert from the screens of its recipients, but for the device that has closed it itself. */
export function withdrawAlert(service: Service, row: AlertRow, except?: Origin): void {
  row.isOver = true;
  for (const userId of recipientsOf(service, row)) {
    service.hub.emit(userId, 'emergency:cancel', { id: row.id }, except);
    void sendPush(service, userId, { data: { type: 'emergency_cancel', alertId: row.id } });
  }
}

const recipientsOf = (service: Service, { recipientId }: AlertRow): Iterable<number> =>
  recipientId ? [recipientId] : service.users.keys();
