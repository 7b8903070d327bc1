import { isRefused } from '../core/api/api-errors';
import { markRead } from '../core/api/chat-actions-api';
import { getChatAsCounted } from '../core/api/chats-api';
import { isSocketConnected } from '../core/connection/socket';
import { nextReturn } from '../core/on-return';
import type { Chat } from '../core/records/chat';
import { isNewer } from '../core/stores/chat-merge';
import { findChat, settleUnreadMark, useChatStore } from '../core/stores/chat-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { createTurns } from '../core/stores/turns';
import { isNumericId } from '../core/text/ids';
import { localKeys, readLocalValue, storeLocalValue } from '../platform/local-storage';
import { markChat } from './chat-marks-api';

const RETRY_DELAY_MS = 2500;
/** Stored before the id of the last read message while the service lacks a mark as unread. */
const UNREAD = 'unread ';
/** Stored after the message id of a reading that has also taken such a mark away. */
const UNMARKED = ' unmarked';

/** The latest mark of each chat. An older mark that still waits for the network is not sent. */
const lastMarks = new Map<string, object>();
const turns = createTurns();

/**
 * Whether the user has marked the chat as unread. Of marks that other devices have set, only the count is known: it counts
 * something although everything is read.
 */
export const isMarkedUnread = ({ manualUnread, unread, lastMessageId, lastReadMessageId }: Chat): boolean =>
  manualUnread === true || (unread > 0 && !isNewer(lastMessageId, String(lastReadMessageId ?? 0)));

/**
 * Marks a chat as read up to a message, or as a whole when no message is given. Fails after the second attempt to tell the
 * service, but keeps trying in the background. Otherwise messages read offline would count as unread again.
 */
export async function markChatRead(chatId: string, messageId?: string, unread = 0): Promise<void> {
  const chat = findChat(chatId);
  const unmarks = chat !== undefined && isMarkedUnread(chat);
  useChatStore.getState().markRead(chatId, unread, messageId);
  if (isNumericId(chatId)) await sendReadMark({ chatId, messageId, unmarks });
}

interface Reading {
  chatId: string;
  /** Without it, the whole chat is read. */
  messageId?: string;
  /** Whether the chat was marked as unread. */
  unmarks: boolean;
}

async function sendReadMark({ chatId, messageId, unmarks }: Reading, isLate = false): Promise<void> {
  const mark = {};
  lastMarks.set(chatId, mark);
  // Messages that arrive later have not been read.
  const lastId = messageId ?? findChat(chatId)?.lastMessageId;
  const readId = isNumericId(lastId) ? lastId : undefined;
  const isWanted = () => lastMarks.get(chatId) === mark && !findChat(chatId)?.manualUnread;
  const send = (upToId: string | undefined) =>
    turns.take([chatId], async () => {
      if (isWanted()) await markRead(chatId, upToId);
    });
  const sendLate = async () => {
    if (isWanted() && (await isStillRead({ chatId, messageId: readId, unmarks }))) await send(readId);
  };
  const key = keyStart() + chatId;
  storeLocalValue(key, readId ? readId + (unmarks ? UNMARKED : '') : null);
  // Before the settings are loaded, the mark is sent without telling other people. The settings decide whether they may
  // know, so the mark is then sent again.
  const isPreliminary = useSettingsStore.getState().settings === null;
  const settle = () => {
    if (!isPreliminary && lastMarks.get(chatId) === mark) storeLocalValue(key, null);
  };

  try {
    await (isLate ? sendLate() : send(messageId));
    settle();
  } catch {
    await retryPause();
    await sendLate().then(settle, (error: unknown) => {
      void sendOnReturn(sendLate).then(settle);
      throw error;
    });
  }
}

/**
 * Whether a reading still holds that has waited for the network. Meanwhile the user may have marked the chat as unread on
 * another device, and the reading would take that mark away.
 */
async function isStillRead({ chatId, messageId, unmarks }: Reading): Promise<boolean> {
  const chat = await getChatAsCounted(chatId);
  if (!chat) return true;
  // The chat was empty. What has come since is unread.
  if (!Number(messageId ?? 0)) return !chat.lastMessageId;
  if (unmarks || !isMarkedUnread(chat)) return true;
  if (isNewer(messageId, String(chat.lastReadMessageId ?? 0))) return true;
  useChatStore.getState().upsertChat(chat);
  return false;
}

/** Marks a chat as unread. Without a connection, the service is told on the next one. */
export async function markChatUnread(chatId: string): Promise<void> {
  const readUpTo = findChat(chatId)?.lastReadMessageId ?? 0;
  useChatStore.getState().markUnread(chatId);
  if (isNumericId(chatId)) await sendUnreadMark(chatId, readUpTo);
}

async function sendUnreadMark(chatId: string, readUpTo: number, isLate = false): Promise<void> {
  const mark = {};
  lastMarks.set(chatId, mark);
  const key = keyStart() + chatId;
  // A connected page has sent the mark before it can close.
  storeLocalValue(key, isSocketConnected() ? null : UNREAD + readUpTo);
  const send = () =>
    turns.take([chatId], async () => {
      if (lastMarks.get(chatId) === mark) await markChat(chatId, { markUnread: true });
    });
  const sendLate = async () => {
    const chat = findChat(chatId);
    // Of a long list, the chats come only after the settings, and so after the first attempt of a new page.
    if (chat && !chat.manualUnread) return;
    const { lastReadMessageId, unread } = (await getChatAsCounted(chatId)) ?? {};
    // Meanwhile the user has read the chat on another device.
    if ((lastReadMessageId ?? 0) > readUpTo)
      useChatStore.getState().markRead(chatId, unread, String(lastReadMessageId));
    else await send();
  };
  await (isLate ? sendLate() : send())
    .catch(() => {
      if (lastMarks.get(chatId) === mark) storeLocalValue(key, UNREAD + readUpTo);
      return retryPause().then(sendLate);
    })
    .catch(() => sendOnReturn(sendLate));
  if (lastMarks.get(chatId) !== mark) return;
  settleUnreadMark(chatId);
  storeLocalValue(key, null);
}

/** Sends the marks that were left when the page was closed, or that waited for the settings. */
export function sendKeptReadMarks(): void {
  const start = keyStart();
  for (const key of localKeys(start)) {
    const chatId = key.slice(start.length);
    const kept = readLocalValue(key) ?? '';
    if (kept.startsWith(UNREAD)) {
      useChatStore.getState().markUnread(chatId);
      void sendUnreadMark(chatId, Number(kept.slice(UNREAD.length)), true);
      continue;
    }
    const messageId = kept.replace(UNMARKED, '');
    sendReadMark({ chatId, messageId, unmarks: kept !== messageId }, true).catch(() => {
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
