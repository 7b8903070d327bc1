import type { Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';

type MessageStatus = 'sent' | 'delivered' | 'read';

/** The newest message of the service when a user's last device disconnected. */
const deliveries = (service: Service) => service.state.table<number, number>('deliveries');

/**
 * The status of a message. It is enough if one other member has received or read it. Who has read a comment is not known:
 * the marks are about posts.
 */
export function statusOf(service: Service, message: MessageRow): MessageStatus {
  const type = service.chats.chat(message.chatId)?.type;
  if (type === 'saved' || type === 'bot') return 'read';
  const others = service.chats
    .membersOf(message.chatId)
    .filter((member) => member.type === 'user' && member.userId !== message.senderId);
  if (!message.parentMessageId && others.some((member) => member.shownReadId >= message.id)) return 'read';
  return others.some((member) => hasReceived(service, member.userId, message.id)) ? 'delivered' : 'sent';
}

/** The newest message that the user had received before the current connection. */
export const deliveredUpTo = (service: Service, userId: number) => deliveries(service).get(userId) ?? 0;

export function rememberDelivered(service: Service, userId: number): void {
  deliveries(service).set(userId, service.chats.newestId);
}

function hasReceived(service: Service, userId: number, messageId: number): boolean {
  return service.hub.connectionsOf(userId).length > 0 || deliveredUpTo(service, userId) >= messageId;
}
