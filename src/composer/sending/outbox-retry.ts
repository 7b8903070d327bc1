/** Shows messages that could not be sent as failed, and sends them again if the user wants this. */

import { isAppOnline } from '../../core/api/online';
import { isPlaceholderId } from '../../core/records/chat-id';
import { findAgain, findChat, useChatStore } from '../../core/stores/chat-store';
import { isHeld, waitUntilFree } from '../../platform/browser/page-locks';
import { buildOptimisticMessage } from './optimistic-message';
import {
  dropDeliveredEntries,
  findOutboxEntry,
  isCurrentUserRecord,
  listIdleEntries,
  mergeStoredOutbox,
  type OutboxEntry,
  wantsAutoRetry,
} from './outbox';
import { leavePlaceholder } from './real-chat';
import { sendingLock, sendOutboxMessageOnce } from './send-outbox-message';
import { findStoredMessage } from './sending-api';
import { FAILED_MARKS, forgetMessage } from './settle-send';

/** Shows the messages that were not sent before the page closed. Calling this several times is harmless. */
export async function restorePersistentOutbox(): Promise<void> {
  await mergeStoredOutbox();
  for (const entry of listIdleEntries()) {
    if (isPlaceholderId(entry.chatId) && isCurrentUserRecord(entry)) leavePlaceholder(entry.chatId);
  }
  dropDeliveredEntries();
  for (const entry of listIdleEntries()) {
    const lock = sendingLock(entry.clientId);
    // Another page is sending this message. When it has finished or closed, this is checked again.
    if (await isHeld(lock)) void waitUntilFree(lock).then(restorePersistentOutbox);
    else if (findOutboxEntry(entry.clientId)) showFailedOutboxMessage(entry);
    if (entry.opts?.scheduledAt) void dropIfScheduled(entry);
  }
}

/** The history does not show that the service has a scheduled message already. Its page was closed before the answer came. */
async function dropIfScheduled(entry: OutboxEntry): Promise<void> {
  if (!isCurrentUserRecord(entry) || isPlaceholderId(entry.chatId)) return;
  const { clientId, chatId, writtenAfterId } = entry;
  const sought = { clientId, chatId, writtenAfterId, isScheduled: true };
  // Without an answer, the user can send it again. The service stores it only once.
  if (await findStoredMessage(sought).catch(() => null)) forgetMessage(entry);
}

/** Shows an entry of the signed-in user as a failed message, unless its chat already has the message. */
function showFailedOutboxMessage(entry: OutboxEntry): void {
  const { chatId, clientId } = entry;
  if (!findChat(chatId) || !isCurrentUserRecord(entry) || findAgain(chatId, clientId)) return;
  useChatStore.getState().addMessage(chatId, { ...buildOptimisticMessage(entry), ...FAILED_MARKS });
}

/** Marks a failed message as being sent, and sends it again. */
export function resendOutboxMessage(entry: OutboxEntry, options: { toastOnError: boolean }): Promise<boolean> {
  showFailedOutboxMessage(entry);
  const marks = { pending: true, failed: false, status: 'pending', localOnly: false } as const;
  useChatStore.getState().patchMessage(entry.chatId, entry.clientId, marks);
  return sendOutboxMessageOnce(entry, options);
}

let outboxRetryInFlight: Promise<void> | null = null;

/** Resends the messages that failed without a connection, one after the other. Simultaneous calls share one run. */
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
