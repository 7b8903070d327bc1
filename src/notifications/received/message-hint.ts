import { emitAppEvent } from '../../core/events';
import { toText } from '../../core/text/values';
import { hasMessageType, type PushData, pushText } from '../push-content/push-data';

/** Tells the open chat that a push has announced a message, so that the chat loads it. */
export function announceIncomingMessage(data: PushData, currentUserId: string | null): void {
  const chatId = pushText(data, 'chatId');
  const recipientId = toText(data.recipientId) || pushText(data, 'recipientId');
  const isForUser = currentUserId && (!recipientId || recipientId === currentUserId);
  if (!isForUser || !chatId || !hasMessageType(data)) return;
  const [messageId, parentMessageId] = [pushText(data, 'messageId'), pushText(data, 'parentMessageId')];
  emitAppEvent('chat-message-hint', { chatId, messageId, parentMessageId, recipientId });
}
