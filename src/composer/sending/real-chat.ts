/** A chat that so far exists on this device alone gets its place on the service with its first message. */

import { createPrivateChat, ensureSavedChat } from '../../core/api/chats-api';
import { emitAppEvent } from '../../core/events';
import type { Chat } from '../../core/records/chat';
import { isPlaceholderId, userOfPlaceholder } from '../../core/records/chat-id';
import { watchSignedInUser } from '../../core/stores/signed-in-user';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { moveOutboxEntries } from './outbox';
import { isRetryableSendError, MAX_TRIES, pause, withAttempts } from './send-retry';

interface MaterializeOptions {
  /** Grows with every try. */
  pauseMs?: number;
  /** False once nobody needs the chat any more: the placeholder stays then. */
  isWanted?: () => boolean;
}

/** The id under which the service knows the chat; nothing when the chat is no longer wanted. Fails as requests do. */
export async function resolveRealChatId(chatId: string, options: MaterializeOptions = {}): Promise<string | null> {
  if (!isPlaceholderId(chatId)) return chatId;
  return (await materializePendingChat(chatId, options))?.id ?? null;
}

/** Creates the chat that a placeholder stands for and shows it in its place. */
export async function materializePendingChat(
  placeholderId: string,
  { pauseMs, isWanted = () => true }: MaterializeOptions = {},
): Promise<Chat | null> {
  const isSameUser = watchSignedInUser();
  const chat = await createRealChat(placeholderId, pauseMs);
  if (!isWanted() || !isSameUser()) return null;
  showRealChat(placeholderId, chat);
  return chat;
}

const runs = new Map<string, Promise<Chat>>();

/** Creates the chat alone: the screen stays with the placeholder. Whatever waits for the same chat shares one run. */
export function createRealChat(placeholderId: string, pauseMs?: number): Promise<Chat> {
  const running = runs.get(placeholderId);
  if (running) return running;
  const run = sendWithRetry(async () => {
    const chat = await requestChat(placeholderId);
    if (!chat) throw new Error('Сервер не создал чат');
    return chat;
  }, pauseMs).finally(() => runs.delete(placeholderId));
  runs.set(placeholderId, run);
  return run;
}

function requestChat(placeholderId: string): Promise<Chat | null> {
  const userId = userOfPlaceholder(placeholderId);
  return userId === undefined ? ensureSavedChat() : createPrivateChat(userId);
}

/** Puts the chat in the place of its placeholder, with everything that stood there. */
export function showRealChat(placeholderId: string, chat: Chat): void {
  const { upsertChat, addMessage, removeChat } = useChatStore.getState();
  const placeholder = findChat(placeholderId);
  moveOutboxEntries(placeholderId, chat.id);
  // Another message that waited for the same chat, or the main screen, was quicker.
  if (!placeholder && findChat(chat.id)) return;
  upsertChat(chat);
  for (const message of placeholder?.messages ?? []) addMessage(chat.id, message);
  emitAppEvent('chat-replaced', { placeholderId, chatId: chat.id });
  removeChat(placeholderId);
}

/** Runs a request up to ten times, with growing pauses. The error that ends it tells the number of tries. */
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
