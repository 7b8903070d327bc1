import { readEventChatId } from './event-readers';

type ChatEventHandler = (payload: unknown) => void | Promise<void>;

const running = new Map<string, Promise<void>>();

/**
 * Handles the events of one chat in the order they came. Decrypting a message may take a request. Without the queue,
 * its deletion would find nothing to delete, and the message would appear afterwards.
 */
export function inChatOrder(handle: ChatEventHandler): (payload: unknown) => Promise<void> {
  return async (payload) => {
    const chatId = readEventChatId(payload);
    const before = running.get(chatId);
    const turn = (async () => {
      await before;
      try {
        await handle(payload);
      } catch (error) {
        console.warn('[realtime] an event was dropped', error);
      }
    })();
    running.set(chatId, turn);
    await turn;
    if (running.get(chatId) === turn) running.delete(chatId);
  };
}
