/** An answer to files that are still being uploaded goes out after them, or it would be an ordinary message. */

import { isAppShown } from '../../core/connection/foreground';
import { onAppEvent } from '../../core/events';
import { findChat, findMessage, useChatStore } from '../../core/stores/chat-store';
import { type OutboxEntry, sendsInFlight } from './outbox';

/** The client ids of the answers that wait here. */
export const waitingAnswers = new Set<string>();

/**
 * Resolves with the line in which a message waits for its turn, as soon as it may get in line. An answer has to wait until
 * the answered message is in line, too, unless that has failed or was cancelled. Whoever leaves the app believes that the
 * answer is sent, and the app may end then. So the answer goes out at once, in a line of its own.
 */
export async function lineFor(entry: OutboxEntry, isWanted: () => boolean): Promise<string> {
  const { clientId, chatId, replyToId = '' } = entry;
  const isInLine = sendsInFlight.has(replyToId) && !waitingAnswers.has(replyToId);
  if (isInLine || !findMessage(chatId, replyToId)?.pending) return chatId;
  if (!isAppShown()) return clientId;
  waitingAnswers.add(clientId);
  let stops: (() => void)[] = [];
  const line = await new Promise<string>((resolve) => {
    // While the chat is being deleted, it is missing. Nothing may go out then.
    const isComing = () => !findChat(chatId) || findMessage(chatId, replyToId)?.pending;
    stops = [
      useChatStore.subscribe(() => (isComing() && isWanted()) || resolve(chatId)),
      onAppEvent('chat-app-pause', () => resolve(clientId)),
    ];
  });
  for (const stop of stops) stop();
  waitingAnswers.delete(clientId);
  return line;
}
