import { getMessages } from '../../core/api/message-pages';
import { cacheLoadMessages } from '../../core/cache/chat-cache';
import { isPlaceholderId } from '../../core/records/chat-id';
import { findChat, messagesOf, useChatStore } from '../../core/stores/chat-store';

const PAUSE_MS = 10_000;

const cacheLoads = new Set<string>();
const networkLoads = new Set<string>();
/** The messages that are being read from this device now. */
const readings = new Map<string, Promise<void>>();

/** Resolves when the messages of this chat are no longer being read from this device. Undefined if they are not. */
export const readingOf = (chatId: string): Promise<void> | undefined => readings.get(chatId);

/** Loads messages of a chat that will probably open: from this device, and with `network` also from the service. */
export function preloadChat(chatId: string, { network = false } = {}): void {
  if (!chatId || isPlaceholderId(chatId)) return;
  const chat = findChat(chatId);
  if (!chat?.publicPreview && !chat?.messages?.length) loadOnce(cacheLoads, chatId, showCachedMessages);
  if (network) loadOnce(networkLoads, chatId, getMessages);
}

function showCachedMessages(chatId: string): Promise<void> {
  const reading = cacheLoadMessages(chatId).then((messages) => {
    readings.delete(chatId);
    if (messages.length > 0 && messagesOf(chatId).length === 0) {
      useChatStore.getState().setMessages(chatId, messages);
    }
  });
  readings.set(chatId, reading);
  return reading;
}

/** A pointer that moves over a row calls this many times. */
function loadOnce(loads: Set<string>, chatId: string, load: (chatId: string) => Promise<unknown>): void {
  if (loads.has(chatId)) return;
  loads.add(chatId);
  load(chatId)
    .catch(() => {
      // The conversation loads its messages when it opens.
    })
    .finally(() => setTimeout(() => loads.delete(chatId), PAUSE_MS));
}
