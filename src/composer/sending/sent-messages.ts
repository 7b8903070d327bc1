import type { OutboxEntry } from './outbox';

type SentHandler = (entry: OutboxEntry, chatId: string) => void;

const handlers = new Set<SentHandler>();

/**
 * Calls the handler when the service has received a message, even after a reload. The entry is as the user has written
 * it. `chatId` is the id on the service.
 */
export function onMessageSent(handler: SentHandler): () => void {
  handlers.add(handler);
  return () => void handlers.delete(handler);
}

export const announceSent = (entry: OutboxEntry, chatId: string): void =>
  handlers.forEach((handler) => handler(entry, chatId));
