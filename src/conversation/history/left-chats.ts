import { invalidateMessagesCache } from '../../core/api/message-pages';
import { useChatStore } from '../../core/stores/chat-store';
import { runWhenIdle } from '../../platform/browser/idle';

/** How many closed chats keep their messages in memory. Messages of the other chats are only on the device. */
const KEPT_CHATS = 12;

/** In the order of leaving: the last one was left most recently. */
const leftChats = new Set<string>();

/** Notes that the user has left a chat, and unloads the messages of chats that were left long ago. */
export function unloadLongLeftChats(chatId: string): void {
  leftChats.delete(chatId);
  leftChats.add(chatId);
  if (leftChats.size > KEPT_CHATS) runWhenIdle(unloadOldest);
}

function unloadOldest(): void {
  const { activeChatId, unloadMessages } = useChatStore.getState();
  for (const chatId of [...leftChats].slice(0, -KEPT_CHATS)) {
    leftChats.delete(chatId);
    if (chatId === activeChatId) continue;
    unloadMessages(chatId);
    invalidateMessagesCache(chatId);
  }
}
