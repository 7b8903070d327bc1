import { errorStatus } from '../core/api/api-errors';
import { markRead } from '../core/api/chat-actions-api';
import { nextReturn } from '../core/on-return';
import { findChat } from '../core/stores/chat-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { createTurns } from '../core/stores/turns';
import { isNumericId } from '../core/text/ids';
import { localKeys, readLocalValue, storeLocalValue } from '../platform/local-storage';
import { markChat } from './chat-marks-api';

const RETRY_DELAY_MS = 2500;

/** The latest mark of each chat. An older mark that still waits for the network is not sent. */
const lastMarks = new Map<string, object>();
const turns = createTurns();

/**
 * Tells the service up to which message a chat was read, or that all of it was read when no message is given. Fails
 * after the second attempt, but keeps trying in the background. Otherwise messages read offline would count as unread
 * again.
 */
export async function sendReadMark(chatId: string, messageId?: string): Promise<void> {
  const mark = {};
  lastMarks.set(chatId, mark);
  // Messages that arrive later have not been read.
  const lastId = messageId ?? findChat(chatId)?.lastMessageId;
  const send = (upToId: string | undefined) =>
    turns.take([chatId], async () => {
      const isWanted = lastMarks.get(chatId) === mark && !findChat(chatId)?.manualUnread;
      if (isWanted) await markRead(chatId, upToId);
    });
  const sendAgain = () => send(isNumericId(lastId) ? lastId : undefined);
  const key = keyStart() + chatId;
  if (lastId && isNumericId(lastId)) storeLocalValue(key, lastId);
  // Before the settings are loaded, the mark is sent without telling other people. The settings decide whether they may
  // know, so the mark is then sent again.
  const isPreliminary = useSettingsStore.getState().settings === null;
  const settle = () => {
    if (!isPreliminary && lastMarks.get(chatId) === mark) storeLocalValue(key, null);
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

/** Tells the service that the user has marked a chat as unread. Without a connection, this waits for the next one. */
export async function sendUnreadMark(chatId: string): Promise<void> {
  const mark = {};
  lastMarks.set(chatId, mark);
  storeLocalValue(keyStart() + chatId, null);
  const send = () =>
    turns.take([chatId], async () => {
      if (lastMarks.get(chatId) === mark) await markChat(chatId, { markUnread: true });
    });
  await send().catch(() =>
    // Meanwhile the user may have read the chat on another device.
    sendOnReturn(async () => (findChat(chatId)?.manualUnread ? send() : undefined)),
  );
}

/** Sends the marks that were left when the page was closed, or that waited for the settings. */
export function sendKeptReadMarks(): void {
  const start = keyStart();
  for (const key of localKeys(start)) {
    sendReadMark(key.slice(start.length), readLocalValue(key) ?? undefined).catch(() => {
      // The mark is sent again in the background.
    });
  }
}

const keyStart = () => `chat-read-mark:${getSignedInUserId()}:`;

/** Tries again at each return to the network or the page, until the service accepts or refuses the mark. */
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
