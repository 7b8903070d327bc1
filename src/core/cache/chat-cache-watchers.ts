/**
 * Saves changes of the chat store to the caches. Each watcher starts once per page. What it stored after the end of the
 * page would stay readable.
 */

import { isPageOver } from '../page-end';
import type { Message } from '../records/message';
import { findChat, setChatCacheSaver, useChatStore } from '../stores/chat-store';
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
  const save = async () => {
    const { chats } = useChatStore.getState();
    // An empty list is still being loaded.
    if (chats.length > 0 && isLoaded() && !isPageOver()) await cacheSaveChats(chats);
  };
  setChatCacheSaver(() => void save());
  saveAfterChanges(CHATS_DELAY_MS, save);
}

/** Saves the newest messages of every changed chat. */
export function watchMessageCache(): void {
  if (isWatchingMessages) return;
  isWatchingMessages = true;
  saveAfterChanges(MESSAGES_DELAY_MS, saveChangedMessages);
}

/** Never begins a save before the last one has ended: in a crowd, they would fill the memory. */
function saveAfterChanges(delayMs: number, save: () => Promise<void>): void {
  let isBusy = false;
  let isChanged = false;
  const noteChange = () => {
    isChanged = true;
    if (isBusy) return;
    isBusy = true;
    setTimeout(async () => {
      isChanged = false;
      await save();
      isBusy = false;
      if (isChanged) noteChange();
    }, delayMs);
  };
  useChatStore.subscribe(({ chats }, previous) => {
    if (chats !== previous.chats) noteChange();
  });
}

const savedLists = new WeakSet<readonly Message[]>();
const clearedSecretChats = new Set<string>();

async function saveChangedMessages(): Promise<void> {
  for (const { id, kind, messages } of useChatStore.getState().chats) {
    if (kind === 'secret') {
      if (!clearedSecretChats.has(id)) void clearChatMessageCache(id);
      clearedSecretChats.add(id);
    } else if (messages && !savedLists.has(messages)) await saveMessages(id);
  }
}

/** The chat may have changed again while others were saved. */
async function saveMessages(chatId: string): Promise<void> {
  const messages = findChat(chatId)?.messages;
  if (!messages || isPageOver()) return;
  savedLists.add(messages);
  const isEmpty = messages.every(({ pending }) => pending);
  await (isEmpty ? clearChatMessageCache(chatId) : cacheSaveMessages(chatId, messages));
}
