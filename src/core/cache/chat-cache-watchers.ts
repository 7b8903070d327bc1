/**
 * Saves changes of the chat store to the caches. Each watcher starts once per page. What it stored after the end of the
 * page would stay readable.
 */

import { isPageOver } from '../page-end';
import type { Message } from '../records/message';
import { setChatCacheSaver, useChatStore } from '../stores/chat-store';
import { cacheSaveChats, cacheSaveMessages, clearChatMessageCache } from './chat-cache';

const CHATS_DELAY_MS = 150;
const MESSAGES_DELAY_MS = 400;

let isWatchingChats = false;
let isWatchingMessages = false;

/**
 * Saves the chat list shortly after a change. A pin or a move to the archive is saved at once. Until the list `isLoaded`,
 * the store may hold a single opened chat, which must not replace the saved ones.
 */
export function watchChatListCache(isLoaded = () => true): void {
  if (isWatchingChats) return;
  isWatchingChats = true;
  const save = () => {
    if (isLoaded() && !isPageOver()) void cacheSaveChats(useChatStore.getState().chats);
  };
  setChatCacheSaver(save);

  let timer: ReturnType<typeof setTimeout> | undefined;
  useChatStore.subscribe(({ chats }, previous) => {
    if (chats === previous.chats) return;
    clearTimeout(timer);
    // The page is still loading its list.
    if (chats.length === 0) return;
    timer = setTimeout(save, CHATS_DELAY_MS);
  });
}

/** Saves the newest messages of every changed chat. */
export function watchMessageCache(): void {
  if (isWatchingMessages) return;
  isWatchingMessages = true;

  let timer: ReturnType<typeof setTimeout> | undefined;
  useChatStore.subscribe(({ chats }, previous) => {
    if (chats === previous.chats) return;
    timer ??= setTimeout(() => {
      timer = undefined;
      flushMessageCache();
    }, MESSAGES_DELAY_MS);
  });
}

const savedLists = new WeakSet<Message[]>();
const clearedSecretChats = new Set<string>();

function flushMessageCache(): void {
  if (isPageOver()) return;
  for (const { id, kind, messages } of useChatStore.getState().chats) {
    if (kind === 'secret') {
      if (!clearedSecretChats.has(id)) void clearChatMessageCache(id);
      clearedSecretChats.add(id);
    } else if (messages && !savedLists.has(messages)) {
      savedLists.add(messages);
      const isEmpty = messages.every(({ pending }) => pending);
      void (isEmpty ? clearChatMessageCache(id) : cacheSaveMessages(id, messages));
    }
  }
}
