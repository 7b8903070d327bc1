/*
 * Lets a user send an emergency alert to another, and lets the recipient list and close it.
 * Sending first looks for an earlier alert from the same request, then checks the recipient, the
 * permission and the texts, and only then shares a position, stores the row and announces it.
 * Closing withdraws the alert and tells the sender. Rows stay in the table past their end so that
 * a repeated request still finds its alert.
 */
import { randomUUID } from 'node:crypto';
import { openPrivateChat } from '../chats/private-chat.ts';
import { badRequest, forbidden, notFound } from '../http/api-error.ts';
import { isRecord, readId, readText, readTime, requireText } from '../http/read.ts';
import { startLiveShare } from '../location/live-shares.ts';
import { publishMessage } from '../messages/publish-message.ts';
import { isBlockedBetween } from '../people/blocks.ts';
import { admits } from '../people/privacy.ts';
import type { Call, Service } from '../service.ts';
import { ALERT_TEMPLATES } from './alert-templates.ts';
import { type AlertRow, alerts, announceAlert, isPending, recordOf, withdrawAlert } from './live-alerts.ts';

const LIFETIME_MS = 30 * 60_000;
const KEPT_MS = 24 * 3_600_000;
/** The end of a share without a time limit. The sender stops it by hand. */
const OPEN_END = '9999-12-31T23:59:59.999Z';

/** Emergency alerts between users, and the requests of both sides about them. */
export function registerAlerts(service: Service): void {
  service.route('GET /emergency-alerts/templates', () => ({ templates: ALERT_TEMPLATES }));

  service.route('POST /emergency-alerts', (call) => {
    const { user, body } = call;
    const requestId = requireText(body.requestId, 'Нет номера запроса', 100);
    // The answer to the first attempt may have been lost.
    const sent = [...alerts(service).values()].find((row) => row.senderId === user.id && row.requestId === requestId);
    // Returns before any check or effect, so a repeat shares no second position and announces
    // nothing. It gets its answer even if the recipient has since blocked the sender.
    if (sent) return { alert: recordOf(service, sent) };

    const recipient = service.users.get(readId(body.recipientId) ?? 0);
    if (!recipient) throw notFound('Пользователь не найден');
    if (recipient.id === user.id) throw badRequest('Нельзя отправить тревогу самому себе');
    const isAdmitted = admits(service, recipient, 'emergencyAlertsVisibility', user);
    // Privacy and blocks lead to the same answer, so the sender doesn't learn which of them
    // applied.
    if (!isAdmitted || isBlockedBetween(service, user.id, recipient.id)) {
      throw forbidden('Пользователь не принимает от вас аварийные тревоги');
    }
    // Must come before sharePosition, which publishes a message at once. Otherwise a refused text
    // would leave a position in the chat without an alert.
    const texts = readTexts(body);
    // sharePosition runs while this object is being built and can still refuse the request.
    // Nothing is in the table by then.
    const row: AlertRow = {
      ...texts,
      id: `user:${randomUUID()}`,
      source: 'user',
      senderId: user.id,
      recipientId: recipient.id,
      requestId,
      at: new Date().toISOString(),
      expiresAt: Date.now() + LIFETIME_MS,
      locationShare: isRecord(body.location) ? sharePosition(service, call, recipient.id, body.location) : undefined,
    };
    // Old rows are cleared when a new alert is sent, so no timer is needed.
    forgetOldAlerts(service);
    alerts(service).set(row.id, row);
    announceAlert(service, row);
    return { alert: recordOf(service, row) };
  });

  // The times are ISO strings, so comparing them as text in reverse puts the newest first.
  service.route('GET /emergency-alerts/pending', ({ user }) => ({
    alerts: [...alerts(service).values()]
      .filter((row) => isPending(row, user.id))
      .sort((one, other) => other.at.localeCompare(one.at))
      .map((row) => recordOf(service, row)),
  }));

  service.route('POST /emergency-alerts/:alertId/dismiss', ({ user, params, origin }) => {
    const row = alerts(service).get(params.alertId ?? '');
    // The sender is refused like a stranger, because only the recipient may close an alert.
    if (!row || row.recipientId !== user.id) throw notFound('Тревога не найдена');
    // Every open tab reports this, and also an alert that has expired on the screen.
    if (!isPending(row, user.id)) return;
    // Withdrawing ends the pending state, so later reports stop at the check above and the sender
    // hears of it once.
    withdrawAlert(service, row, origin);
    const response = `${user.username} знает о ней`;
    if (row.senderId) service.hub.emit(row.senderId, 'emergency:response', { id: row.id, response });
  });
}

function readTexts(body: Record<string, unknown>): Pick<AlertRow, 'title' | 'content'> {
  const templateId = readText(body.templateId, 100);
  const template = ALERT_TEMPLATES.find(({ id }) => id === templateId);
  // With a known template, texts in the request are ignored. The id 'other' is not in the list and
  // is the one way to send texts of one's own.
  if (template) return { title: template.title, content: template.description };
  if (templateId !== 'other') throw badRequest('Неизвестный шаблон тревоги');
  return {
    title: requireText(body.title, 'Введите заголовок', 120),
    content: requireText(body.description, 'Введите описание', 800),
  };
}

/** Adds a live position to the private chat of the two. The sender's device continues to update it. */
function sharePosition(service: Service, call: Call, recipientId: number, location: Record<string, unknown>) {
  const { user, session } = call;
  // A missing accuracy becomes NaN, which is not above 0, so the field is left out below.
  const [lat, lng, accuracy] = [Number(location.lat), Number(location.lng), Number(location.accuracy)];
  const refreshToken = readText(location.refreshToken, 43);
  // Negated on purpose: a missing latitude is NaN, and NaN <= 90 is false, so it is refused. A
  // test for Math.abs(lat) > 90 would let it through.
  if (!(Math.abs(lat) <= 90 && Math.abs(lng) <= 180)) throw badRequest('Неверное место');
  // Both checks come before publishing, so a wrong position or key leaves no message in the chat.
  if (!/^[\w-]{43}$/.test(refreshToken)) throw badRequest('Неверный ключ передачи');

  const shareId = `emergency:${randomUUID()}`;
  // This becomes part of the message that the recipient sees, so the refreshToken is left out.
  const meta = {
    lat,
    lng,
    ...(accuracy > 0 && { accuracy }),
    live: true,
    indefinite: true,
    shareId,
    expiresAt: OPEN_END,
    updatedAt: readTime(location.measuredAt) ?? new Date().toISOString(),
  };
  // Longitude comes first, and %2C is an encoded comma: latitude 59.9 and longitude 30.3 give
  // ll=30.3%2C59.9.
  const url = `/maps/?ll=${lng}%2C${lat}&z=16&pt=${lng}%2C${lat}`;
  const message = publishMessage(service, {
    chatId: openPrivateChat(service, user.id, recipientId).id,
    senderId: user.id,
    attachments: [{ kind: 'location', url, meta }],
  });
  // Needs the stored message, so it follows publishing. The key is handed over separately because
  // the stored attachment lacks it.
  startLiveShare(service, message, { sentAttachments: [{ meta: { refreshToken } }], sessionId: session.id });
  return { chatId: String(message.chatId), messageId: String(message.id), shareId, expiresAt: OPEN_END };
}

/** Ended alerts are kept for a while, because senders may ask for the result of their request. */
function forgetOldAlerts(service: Service): void {
  for (const { id, expiresAt } of alerts(service).values()) {
    // An alert sent at 12:00 ends at 12:30 and can be deleted after 12:30 the next day. Rows
    // without expiresAt are kept.
    if (expiresAt && expiresAt + KEPT_MS < Date.now()) alerts(service).delete(id);
  }
}
