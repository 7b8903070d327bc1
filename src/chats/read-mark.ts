import { errorStatus } from '../core/api/api-errors';
import { markRead } from '../core/api/chat-actions-api';
import { nextReturn } from '../core/on-return';
import { findChat } from '../core/stores/chat-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { getSignedInUserId, watchSignedInUser } from '../core/stores/signed-in-user';
import { isNumericId } from '../core/text/ids';
import { localKeys, readLocalValue, storeLocalValue } from '../platform/local-storage';

const RETRY_DELAY_MS = 2500;

/** The mark that each chat got last: one that still waits for the network gives way to it. */
const lastMarks = new Map<string, object>();

/**
 * Tells the service up to which message a chat was read; without one, as a whole. Fails after a second try, but goes on
 * trying on its own: what somebody read without a network would count as unread again.
 */
export async function sendReadMark(chatId: string, messageId?: string): Promise<void> {
  const mark = {};
  lastMarks.set(chatId, mark);
  const isSameUser = watchSignedInUser();
  // What comes later was not there to be read.
  const lastId = messageId ?? findChat(chatId)?.lastMessageId;
  const send = async (upToId: string | undefined) => {
    const isWanted = lastMarks.get(chatId) === mark && isSameUser() && !findChat(chatId)?.manualUnread;
    if (isWanted) await markRead(chatId, upToId);
  };
  const sendAgain = () => send(isNumericId(lastId) ? lastId : undefined);
  const key = keyStart() + chatId;
  if (lastId && isNumericId(lastId)) storeLocalValue(key, lastId);
  // Without the settings the mark goes out in silence; once they say whether others may know, it follows as a new one.
  const isPreliminary = useSettingsStore.getState().settings === null;
  const settle = () => {
    if (!isPreliminary && lastMarks.get(chatId) === mark && isSameUser()) storeLocalValue(key, null);
  };

  try {
    await send(messageId);
    settle();
  } catch {
    await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
    await sendAgain().then(settle, (error: unknown) => {
      void sendOnReturn(sendAgain).then(settle);
      throw error;
    });
  }
}

/** Tells what could not be told before the page was closed, or before the settings were there. */
export function sendKeptReadMarks(): void {
  const start = keyStart();
  for (const key of localKeys(start)) {
    sendReadMark(key.slice(start.length), readLocalValue(key) ?? undefined).catch(() => {
      // It goes on trying.
    });
  }
}

const keyStart = () => `chat-read-mark:${getSignedInUserId()}:`;

/** Until the service has taken it, or has refused it. */
async function sendOnReturn(send: () => Promise<void>): Promise<void> {
  for (;;) {
    await nextReturn();
    try {
      return await send();
    } catch (error) {
      if ((errorStatus(error) ?? 500) < 500) return;
    }
  }
}
