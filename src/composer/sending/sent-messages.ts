import type { OutboxEntry } from './outbox';

type SentHandler = (entry: OutboxEntry, chatId: string) => void;

const handlers = new Set<SentHandler>();

/**
 * Runs once the service has a message, also when the page was reloaded meanwhile. The entry is as it was written;
 * `chatId` is the service's own.
 */
export function onMessageSent(handler: SentHandler): () => void {
  handlers.add(handler);
  return () => void handlers.delete(handler);
}

export const announceSent = (entry: OutboxEntry, chatId: string): void =>
  handlers.forEach((handler) => handler(entry, chatId));
