/** What becomes of messages that could not be sent: they are shown as failed, and tried again where the user wants it. */

import { isAppOnline } from '../../core/api/online';
import { isPlaceholderId, placeholderOf } from '../../core/records/chat-id';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { isHeld, waitUntilFree } from '../../platform/page-locks';
import { buildOptimisticMessage } from './optimistic-message';
import {
  dropDeliveredEntries,
  findOutboxEntry,
  isCurrentUserRecord,
  listIdleEntries,
  mergeStoredOutbox,
  moveOutboxEntries,
  type OutboxEntry,
  wantsAutoRetry,
} from './outbox';
import { sendingLock, sendOutboxMessageOnce } from './send-outbox-message';
import { FAILED_MARKS } from './settle-send';

/** Shows what was not sent before the page closed. Harmless when repeated. */
export async function restorePersistentOutbox(): Promise<void> {
  await mergeStoredOutbox();
  for (const { chatId } of listIdleEntries()) {
    if (isPlaceholderId(chatId)) followNewChat(chatId);
  }
  dropDeliveredEntries();
  for (const entry of listIdleEntries()) {
    const lock = sendingLock(entry.clientId);
    // Another page is sending it: what becomes of that shows when it has ended, or the page is closed.
    if (await isHeld(lock)) void waitUntilFree(lock).then(restorePersistentOutbox);
    else if (findOutboxEntry(entry.clientId)) showFailedOutboxMessage(entry);
  }
}

/** The page may have closed between the making of a chat and its first message. */
function followNewChat(placeholderId: string): void {
  const { chats } = useChatStore.getState();
  const created = chats.find((chat) => chat.id !== placeholderId && placeholderOf(chat) === placeholderId);
  if (created) moveOutboxEntries(placeholderId, created.id);
}

/** Adds an entry of the signed-in user to its chat as a failed message, unless the chat has it. */
function showFailedOutboxMessage(entry: OutboxEntry): void {
  const chat = findChat(entry.chatId);
  if (!chat || !isCurrentUserRecord(entry)) return;
  const isShown = chat.messages?.some(({ id, clientId }) => id === entry.clientId || clientId === entry.clientId);
  if (isShown) return;
  useChatStore.getState().addMessage(chat.id, { ...buildOptimisticMessage(entry), ...FAILED_MARKS });
}

/** Shows a message as being sent once more, and sends it. */
export function resendOutboxMessage(entry: OutboxEntry, options: { toastOnError: boolean }): Promise<boolean> {
  showFailedOutboxMessage(entry);
  const marks = { pending: true, failed: false, status: 'pending', localOnly: false } as const;
  useChatStore.getState().patchMessage(entry.chatId, entry.clientId, marks);
  return sendOutboxMessageOnce(entry, options);
}

let outboxRetryInFlight: Promise<void> | null = null;

/** Sends what failed for lack of a connection, one after the other; a pass that is running is shared. */
export function retryFailedOutboxMessages(): Promise<void> {
  outboxRetryInFlight ??= retryInOrder().finally(() => {
    outboxRetryInFlight = null;
  });
  return outboxRetryInFlight;
}

async function retryInOrder(): Promise<void> {
  await mergeStoredOutbox();
  for (const entry of listIdleEntries()) {
    if (!isAppOnline() || !wantsAutoRetry()) return;
    if (entry.autoRetry && isCurrentUserRecord(entry)) await resendOutboxMessage(entry, { toastOnError: false });
  }
}
