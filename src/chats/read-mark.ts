import { markRead } from '../core/api/chat-actions-api';
import { getChatAsCounted } from '../core/api/chats-api';
import { createKeptWishes } from '../core/api/kept-wishes';
import { isSocketConnected } from '../core/connection/socket';
import type { Chat } from '../core/records/chat';
import { isNewer } from '../core/stores/chat-merge';
import { findChat, settleUnreadMark, useChatStore } from '../core/stores/chat-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isNumericId } from '../core/text/ids';
import { localKeys, readLocalValue, storeLocalValue } from '../platform/browser/local-storage';
import { markChat } from './chat-marks-api';

/** Stored before the id of the last read message while the service lacks a mark as unread. */
const UNREAD = 'unread ';
/** Stored after the message id of a reading that has also taken such a mark away. */
const UNMARKED = ' unmarked';

const tell = createKeptWishes();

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
  if (isNumericId(chatId)) await tellReading({ chatId, messageId, unmarks });
}

interface Reading {
  chatId: string;
  /** Without it, the whole chat is read. */
  messageId?: string;
  /** Whether the chat was marked as unread. */
  unmarks: boolean;
}

async function tellReading({ chatId, messageId, unmarks }: Reading, isOld = false): Promise<void> {
  // Messages that arrive later have not been read.
  const lastId = messageId ?? findChat(chatId)?.lastMessageId;
  const readId = isNumericId(lastId) ? lastId : undefined;
  keepMark(chatId, readId ? readId + (unmarks ? UNMARKED : '') : null);
  // Before the settings are loaded, the mark is sent without telling other people. The settings decide whether they may
  // know, so the mark is then sent again.
  const isPreliminary = useSettingsStore.getState().settings === null;
  const wish = {
    send: (isLate: boolean) => markRead(chatId, isLate ? readId : messageId),
    stillHolds: () => isStillRead({ chatId, messageId: readId, unmarks }),
    onEnd: () => isPreliminary || keepMark(chatId, null),
  };
  await tell(chatId, wish, isOld);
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
  if (isNumericId(chatId)) await tellUnread(chatId, readUpTo);
}

async function tellUnread(chatId: string, readUpTo: number, isOld = false): Promise<void> {
  const keep = () => keepMark(chatId, UNREAD + readUpTo);
  // A connected page has sent the mark before it can close.
  if (isSocketConnected()) keepMark(chatId, null);
  else keep();
  const wish = {
    send: () => markChat(chatId, { markUnread: true }),
    stillHolds: () => isStillUnread(chatId, readUpTo),
    onDelay: keep,
    onEnd: () => {
      settleUnreadMark(chatId);
      keepMark(chatId, null);
    },
  };
  await tell(chatId, wish, isOld).catch(ignoreDelay);
}

/** Whether the user has not read the chat on another device meanwhile. */
async function isStillUnread(chatId: string, readUpTo: number): Promise<boolean> {
  const chat = findChat(chatId);
  // Of a long list, the chats come only after the settings, and so after the first attempt of a new page.
  if (chat && !chat.manualUnread) return false;
  const { lastReadMessageId, unread } = (await getChatAsCounted(chatId)) ?? {};
  if ((lastReadMessageId ?? 0) <= readUpTo) return true;
  useChatStore.getState().markRead(chatId, unread, String(lastReadMessageId));
  return false;
}

/** Sends the marks that were left when the page was closed, or that waited for the settings. */
export function sendKeptReadMarks(): void {
  const start = keyStart();
  for (const key of localKeys(start)) {
    const chatId = key.slice(start.length);
    const kept = readLocalValue(key) ?? '';
    if (kept.startsWith(UNREAD)) {
      useChatStore.getState().markUnread(chatId);
      void tellUnread(chatId, Number(kept.slice(UNREAD.length)), true);
      continue;
    }
    const messageId = kept.replace(UNMARKED, '');
    tellReading({ chatId, messageId, unmarks: kept !== messageId }, true).catch(ignoreDelay);
  }
}

function ignoreDelay() {
  // The mark is sent again in the background.
}

/** Keeps a mark for the next page. */
const keepMark = (chatId: string, mark: string | null) => storeLocalValue(keyStart() + chatId, mark);

const keyStart = () => `chat-read-mark:${getSignedInUserId()}:`;
