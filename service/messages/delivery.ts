/*
 * Finds the messages that came in while a user had no connection and sends their senders an edit,
 * so that the status shown there can change. Only private and secret chats take part. The starting
 * point is a mark that moves when the first connection opens and when the last one closes.
 */
import { announceEdit } from '../chats/announce.ts';
import { firstFrom } from '../state/chat-store.ts';
import { deliveredUpTo, rememberDelivered } from './delivery-marks.ts';
import type { Connection } from '../realtime/hub.ts';
import type { Service } from '../service.ts';
import type { MemberRow } from '../state/records.ts';

/** When a user reconnects, tells the authors that their messages have arrived. */
export function registerDelivery(service: Service): void {
  const waitingFor = ({ chatId, userId, shownReadId }: MemberRow) => {
    const type = service.chats.chat(chatId)?.type;
    if (type !== 'private' && type !== 'secret') return [];
    const history = service.chats.history(chatId);
    // With 40 delivered and 45 read, the search starts at 46.
    const known = Math.max(deliveredUpTo(service, userId), shownReadId);
    return history.slice(firstFrom(history, known + 1)).filter((message) => message.senderId !== userId);
  };

  service.hub.onOpen(({ userId }: Connection) => {
    // Another device was already online, so nothing was waiting.
    if (service.hub.connectionsOf(userId).length > 1) return;
    for (const message of service.chats.membershipsOf(userId).flatMap(waitingFor)) {
      if (message.senderId) announceEdit(service, message, { userIds: [message.senderId] });
    }
    // Must follow the loop, because waitingFor starts from the old mark.
    rememberDelivered(service, userId);
  });
  service.hub.onClose(({ userId }) => {
    if (!service.hub.connectionsOf(userId).length) rememberDelivered(service, userId);
  });
}
