/** Keep the caches in step with the chat store. Each starts once a page. */

import type { Message } from '../records/message';
import { watchSignedInUser } from '../stores/signed-in-user';
import { setChatCacheSaver, useChatStore } from '../stores/chat-store';
import { cacheSaveChats, cacheSaveMessages, clearChatMessageCache } from './chat-cache';

const CHATS_DELAY_MS = 150;
const MESSAGES_DELAY_MS = 400;

let isWatchingChats = false;
let isWatchingMessages = false;

/** Saves the chat list soon after a change, and at once after a pin or an archive move. */
export function watchChatListCache(): void {
  if (isWatchingChats) return;
  isWatchingChats = true;
  setChatCacheSaver(cacheSaveChats);

  let timer: ReturnType<typeof setTimeout> | undefined;
  useChatStore.subscribe(({ chats }, previous) => {
    if (chats === previous.chats) return;
    clearTimeout(timer);
    // A sign-out empties the store; the list waits on the device for its owner's return.
    if (chats.length === 0) return;
    const isSameUser = watchSignedInUser();
    timer = setTimeout(() => {
      if (isSameUser()) void cacheSaveChats(useChatStore.getState().chats);
    }, CHATS_DELAY_MS);
  });
}

/** Saves the newest messages of every chat in which something changed. */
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

/** Reads the store as it is now: what an account left behind a moment ago is never written for the next one. */
function flushMessageCache(): void {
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
