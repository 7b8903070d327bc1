/** Sends messages from the outbox to the service. Texts and uploaded files both take this way. */

import { useChatStore } from '../../core/stores/chat-store';
import { holdAlone, waitUntilFree } from '../../platform/browser/page-locks';
import { isOutboxDiscarded } from './cancelled-messages';
import {
  findOutboxEntry,
  hasContent,
  isGoneElsewhere,
  type OutboxEntry,
  persistOutboxRecord,
  sendsInFlight,
  wantsAutoRetry,
} from './outbox';
import { resolveRealChatId } from './real-chat';
import { postMessage } from './sending-api';
import { confirmMessage, FAILED_MARKS, forgetMessage, keepUnsentMessage } from './settle-send';
import { tryInTurn } from './waiting-line';

/** Stores an entry on this device, calls `onQueued`, and sends the entry. */
export async function persistAndSendMessage(entry: OutboxEntry, onQueued?: () => void): Promise<boolean> {
  if (hasContent(entry) && (await persistOutboxRecord({ ...entry, autoRetry: wantsAutoRetry() }))) onQueued?.();
  return sendOutboxMessageOnce(entry, { toastOnError: true });
}

/** Sends an entry, or waits for a send of it that is running already. False when another page sends the entry. */
export function sendOutboxMessageOnce(entry: OutboxEntry, options: { toastOnError: boolean }): Promise<boolean> {
  const { clientId } = entry;
  const running = sendsInFlight.get(clientId);
  if (running) return running;
  const send = holdAlone(sendingLock(clientId))
    .then((release) => (release ? sendOutboxMessage(entry, options).finally(release) : leaveToOtherPage(entry)))
    .finally(() => sendsInFlight.delete(clientId));
  sendsInFlight.set(clientId, send);
  return send;
}

/** The page that holds this lock sends the message. Other pages wait until the lock is free. */
export const sendingLock = (clientId: string): string => `chat-outbox:${clientId}`;

/** Shows the message as being sent until the other page has finished. Only that page tells the user why it has failed. */
async function leaveToOtherPage(entry: OutboxEntry): Promise<false> {
  await waitUntilFree(sendingLock(entry.clientId));
  const unsent = findOutboxEntry(entry.clientId);
  if (unsent) useChatStore.getState().patchMessage(unsent.chatId, unsent.clientId, FAILED_MARKS);
  else forgetMessage(entry); // A sent message comes from the service.
  return false;
}

/**
 * Posts an entry after the earlier messages of its chat, and shows the result in the chat. Resolves with true when the
 * service has the message, or when there was nothing to send. Never fails.
 */
async function sendOutboxMessage(entry: OutboxEntry, { toastOnError }: { toastOnError: boolean }): Promise<boolean> {
  const isCancelled = () => isOutboxDiscarded(entry.clientId);
  // If the browser has kept this page for “back”, the user may have deleted the message on the next one.
  const isWanted = () => !isCancelled() && !isGoneElsewhere(entry.clientId);
  if (!isWanted() || !hasContent(entry)) {
    forgetMessage(entry);
    return !hasContent(entry);
  }
  let placed = entry;
  try {
    // The first message to a person creates the chat.
    const chatId = await resolveRealChatId(entry.chatId, { isWanted });
    if (chatId) placed = { ...entry, chatId };
    const sent = chatId && (await tryInTurn(chatId, { attempt: () => postMessage(placed), isWanted }));
    if (sent && !isCancelled()) {
      if (sent === 'deleted') forgetMessage(placed);
      else await confirmMessage(placed, sent);
      return true;
    }
  } catch (error) {
    if (isWanted()) await keepUnsentMessage(placed, error as Error, toastOnError);
  }
  if (!isWanted()) forgetMessage(placed);
  return false;
}
