/** Creates a chat on the service when its first message is sent. Until then, the chat exists only on this device. */

import { createPrivateChat, ensureSavedChat } from '../../core/api/chats-api';
import { emitAppEvent } from '../../core/events';
import type { Chat } from '../../core/records/chat';
import { isPlaceholderId, placeholderOf, userOfPlaceholder } from '../../core/records/chat-id';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { pause } from '../../platform/browser/pause';
import { moveOutboxEntries } from './outbox';
import { isRetryableSendError, MAX_TRIES, withAttempts } from './send-retry';

interface MaterializeOptions {
  /** The pause after the first attempt. Later pauses are longer. */
  pauseMs?: number;
  /** Returns false when the chat is no longer needed. Then the placeholder stays. */
  isWanted?: () => boolean;
}

/** The id of the chat on the service. Null when the chat is no longer wanted. Fails like other requests. */
export async function resolveRealChatId(chatId: string, options: MaterializeOptions = {}): Promise<string | null> {
  if (!isPlaceholderId(chatId)) return chatId;
  return (await materializePendingChat(chatId, options))?.id ?? null;
}

/** Creates the chat for a placeholder and shows it in place of the placeholder. */
export async function materializePendingChat(
  placeholderId: string,
  { pauseMs, isWanted = () => true }: MaterializeOptions = {},
): Promise<Chat | null> {
  const chat = await createRealChat(placeholderId, pauseMs);
  if (!isWanted()) return null;
  showRealChat(placeholderId, chat);
  return chat;
}

const runs = new Map<string, Promise<Chat>>();

/** Creates the chat without showing it. Simultaneous calls for the same chat share one request. */
export function createRealChat(placeholderId: string, pauseMs?: number): Promise<Chat> {
  const running = runs.get(placeholderId);
  if (running) return running;
  const request = sendWithRetry(async () => {
    const chat = await requestChat(placeholderId);
    if (!chat) throw new Error('Сервер не создал чат');
    return chat;
  }, pauseMs);
  // The other person may write first. Then an answer to that must not overtake the message that waits here.
  const arrival = awaitCreated(placeholderId);
  const run = Promise.race([request, arrival.chat]).finally(() => {
    arrival.stop();
    runs.delete(placeholderId);
  });
  runs.set(placeholderId, run);
  return run;
}

function awaitCreated(placeholderId: string): { chat: Promise<Chat>; stop: () => void } {
  let stop = () => {};
  const chat = new Promise<Chat>((resolve) => {
    const look = () => {
      const created = findCreated(useChatStore.getState().chats, placeholderId);
      if (created) resolve(created);
    };
    look();
    stop = useChatStore.subscribe(look);
  });
  return { chat, stop };
}

function requestChat(placeholderId: string): Promise<Chat | null> {
  const userId = userOfPlaceholder(placeholderId);
  return userId === undefined ? ensureSavedChat() : createPrivateChat(userId);
}

/** The chat of a placeholder, if the service has it already. */
export const findCreated = (chats: readonly Chat[], placeholderId: string): Chat | undefined =>
  chats.find((chat) => chat.id !== placeholderId && placeholderOf(chat) === placeholderId);

/**
 * Moves unsent messages out of a placeholder after a reload, because the chat list does not show placeholders. Returns the
 * real chat if it exists already. Otherwise it is created in the background.
 */
export function leavePlaceholder(placeholderId: string): Chat | undefined {
  const created = findCreated(useChatStore.getState().chats, placeholderId);
  if (created) showRealChat(placeholderId, created);
  else {
    resolveRealChatId(placeholderId).catch(() => {
      // The messages stay stored. The next start tries again.
    });
  }
  return created;
}

/** Replaces a placeholder by the real chat, and moves its messages there. */
export function showRealChat(placeholderId: string, chat: Chat): void {
  const { upsertChat, addMessage, removeChat } = useChatStore.getState();
  const placeholder = findChat(placeholderId);
  moveOutboxEntries(placeholderId, chat.id);
  // Another message or the main screen has already replaced the placeholder.
  if (!placeholder && findChat(chat.id)) return;
  upsertChat(chat);
  for (const message of placeholder?.messages ?? []) addMessage(chat.id, message);
  emitAppEvent('chat-replaced', { placeholderId, chatId: chat.id });
  removeChat(placeholderId);
}

/** Tries a request up to ten times, with growing pauses. The last error contains the number of attempts. */
async function sendWithRetry<T>(request: () => Promise<T>, pauseMs = 1000): Promise<T> {
  for (let tries = 1; ; tries += 1) {
    try {
      return await request();
    } catch (error) {
      if (tries === MAX_TRIES || !isRetryableSendError(error)) throw withAttempts(error, tries);
      await pause(pauseMs * tries);
    }
  }
}
