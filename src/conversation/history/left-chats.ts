import { invalidateMessagesCache } from '../../core/api/message-pages';
import { useChatStore } from '../../core/stores/chat-store';
import { runWhenIdle } from '../../platform/idle';

/** How many chats keep their messages in memory after they were left. Those of the others wait on the device. */
const KEPT_CHATS = 12;

/** The one that was left last stands last. */
const leftChats = new Set<string>();

/** Notes that a chat was left, and lets go of what was read so long ago that few will return to it. */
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
