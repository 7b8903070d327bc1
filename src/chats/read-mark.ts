import { isRefused } from '../core/api/api-errors';
import { markRead } from '../core/api/chat-actions-api';
import { isSocketConnected } from '../core/connection/socket';
import { nextReturn } from '../core/on-return';
import { findChat, settleUnreadMark, useChatStore } from '../core/stores/chat-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { createTurns } from '../core/stores/turns';
import { isNumericId } from '../core/text/ids';
import { localKeys, readLocalValue, storeLocalValue } from '../platform/local-storage';
import { markChat } from './chat-marks-api';

const RETRY_DELAY_MS = 2500;
/** Stored in place of a message id while the service lacks a mark as unread. */
const UNREAD = 'unread';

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
  storeLocalValue(key, lastId && isNumericId(lastId) ? lastId : null);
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
    await retryPause();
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
  const key = keyStart() + chatId;
  // A connected page has sent the mark before it can close. If the next page sent it again, it would undo that the user has
  // read the chat on another device since.
  storeLocalValue(key, isSocketConnected() ? null : UNREAD);
  const send = () =>
    turns.take([chatId], async () => {
      if (lastMarks.get(chatId) === mark) await markChat(chatId, { markUnread: true });
    });
  // Meanwhile the user may have read the chat on another device.
  const sendAgain = async () => (findChat(chatId)?.manualUnread ? send() : undefined);
  await send()
    .catch(() => {
      if (lastMarks.get(chatId) === mark) storeLocalValue(key, UNREAD);
      return retryPause().then(sendAgain);
    })
    .catch(() => sendOnReturn(sendAgain));
  if (lastMarks.get(chatId) !== mark) return;
  settleUnreadMark(chatId);
  storeLocalValue(key, null);
}

/** Sends the marks that were left when the page was closed, or that waited for the settings. */
export function sendKeptReadMarks(): void {
  const start = keyStart();
  for (const key of localKeys(start)) {
    const chatId = key.slice(start.length);
    const kept = readLocalValue(key) ?? undefined;
    if (kept === UNREAD) {
      useChatStore.getState().markUnread(chatId);
      void sendUnreadMark(chatId);
      continue;
    }
    sendReadMark(chatId, kept).catch(() => {
      // The mark is sent again in the background.
    });
  }
}

const retryPause = () => new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));

const keyStart = () => `chat-read-mark:${getSignedInUserId()}:`;

/** Tries again at each return to the network or the page, until the service accepts or refuses the mark. */
async function sendOnReturn(send: () => Promise<void>): Promise<void> {
  for (;;) {
    await nextReturn();
    try {
      return await send();
    } catch (error) {
      if (isRefused(error)) return;
    }
  }
}
