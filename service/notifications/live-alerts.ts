import { randomUUID } from 'node:crypto';
import type { Origin } from '../realtime/hub.ts';
import type { Service } from '../service.ts';
import { sendPush } from './send-push.ts';

/** An emergency alert from a user to another one, or from the service to everybody. */
export interface AlertRow {
  /** Must never be used again, because devices remember which alerts were closed. */
  id: string;
  title: string;
  content: string;
  color?: string;
  source: 'user' | 'system';
  senderId?: number;
  recipientId?: number;
  /** The sender's device recognises its request by this id. */
  requestId?: string;
  at: string;
  /** In milliseconds. Without this value, the alert stays until it is removed. */
  expiresAt?: number;
  /** Whether the recipient has closed the alert or the service has removed it. */
  isOver?: boolean;
  locationShare?: { chatId: string; messageId: string; shareId: string; expiresAt: string };
}

export const alerts = (service: Service) => service.state.table<string, AlertRow>('alerts');

export const isPending = ({ recipientId, expiresAt, isOver }: AlertRow, userId: number): boolean =>
  !isOver && (!recipientId || recipientId === userId) && (!expiresAt || expiresAt > Date.now());

/** The alert as its recipient gets it, without empty fields: an empty text would hide the default. */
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

/** Sends an alert to all devices of its recipients, also to muted ones: users allow alerts separately. */
export function announceAlert(service: Service, row: AlertRow): void {
  const { id, locationShare, ...alert } = recordOf(service, row);
  // A device that comes back later would ask for help that nobody needs any more.
  const lifetimeS = alert.expiresAt && Math.ceil((alert.expiresAt - Date.now()) / 1000);
  for (const userId of recipientsOf(service, row)) {
    service.hub.emit(userId, 'emergency:alert', { id, locationShare, ...alert });
    void sendPush(service, userId, {
      data: { ...alert, alertId: id, locationShare: locationShare && JSON.stringify(locationShare) },
      notification: {
        title: `${alert.senderUsername ?? 'Таво.Чат'}: аварийная тревога`,
        body: `${alert.title}. ${alert.content}`,
      },
      lifetimeS,
    });
  }
}

/** Sends an alert from the service. */
export function raiseSystemAlert(
  service: Service,
  alert: Pick<AlertRow, 'title' | 'content' | 'recipientId'>,
): AlertRow {
  const row: AlertRow = { ...alert, id: randomUUID(), source: 'system', at: new Date().toISOString() };
  alerts(service).set(row.id, row);
  announceAlert(service, row);
  return row;
}

/** Removes an alert from the screens of its recipients. The device that has closed it needs no event. */
export function withdrawAlert(service: Service, row: AlertRow, except?: Origin): void {
  row.isOver = true;
  for (const userId of recipientsOf(service, row)) {
    service.hub.emit(userId, 'emergency:cancel', { id: row.id }, except);
    void sendPush(service, userId, { data: { type: 'emergency_cancel', alertId: row.id } });
  }
}

const recipientsOf = (service: Service, { recipientId }: AlertRow): Iterable<number> =>
  recipientId ? [recipientId] : service.users.keys();
