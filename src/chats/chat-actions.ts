/**
 * The actions of the chat list. Every change is visible at once. When the service refuses a change, it disappears, and
 * the user is told why.
 */

import type { Chat } from '../core/records/chat';
import { type ChatChange, setArchived, setMuted, setPinned } from '../core/stores/chat-changes';
import { chatChanges, findChat, noteOwnMove } from '../core/stores/chat-store';
import { isNumericId } from '../core/text/ids';
import { markChat, markChats } from './chat-marks-api';
import { markChatRead, markChatUnread } from './read-mark';
import { toastChatsRefusal } from '../ui/layers/refusals';

const MINUTE_MS = 60_000;

export function markChatReadFromList(chatId: string): void {
  markChatRead(chatId).catch(() => {
    // The change is visible here. The service gets it when the connection returns.
  });
}

export function markAllChatsRead(chats: readonly Chat[]): void {
  for (const { id } of chats) markChatReadFromList(id);
}

/** An open chat must be closed first, or it is marked read again. */
export const markChatUnreadFromList = (chatId: string): void => void markChatUnread(chatId);

export function toggleChatPinned({ id, pinned }: Chat): void {
  const failure = pinned ? 'Не удалось открепить' : 'Не удалось закрепить';
  void change([id], setPinned(!pinned), () => markChat(id, { pinned: !pinned }), failure);
}

/** Without `until`, the chat stays muted until the user changes it. */
export function setChatMuted(chatId: string, muted: boolean, until?: Date): void {
  const failure = muted ? 'Не удалось отключить уведомления' : 'Не удалось включить уведомления';
  const send = () => markChats([chatId], muted ? 'mute' : 'unmute', until?.toISOString());
  void change([chatId], setMuted(muted), send, failure);
}

/** With 0 minutes, the chat stays muted. */
export const muteChatFromList = (chatId: string, minutes: number): void =>
  setChatMuted(chatId, true, minutes > 0 ? new Date(Date.now() + minutes * MINUTE_MS) : undefined);

export function toggleChatArchived({ id, archived }: Chat): void {
  const send = () => markChats([id], archived ? 'unarchive' : 'archive');
  void change([id], setArchived(!archived), send, archived ? 'Не удалось вернуть из архива' : NOT_ARCHIVED);
}

export function archiveSelectedChats(chats: readonly Chat[]): void {
  const ids = chats.filter(({ archived }) => !archived).map(({ id }) => id);
  void change(ids, setArchived(true), () => markChats(ids.filter(isNumericId), 'archive'), NOT_ARCHIVED);
}

const NOT_ARCHIVED = 'Не удалось убрать в архив';

/** Chats that the service does not know yet are changed only on this device. */
async function change(
  chatIds: string[],
  chatChange: ChatChange,
  send: () => Promise<void>,
  failure: string,
): Promise<void> {
  noteOwnMove();
  for (const id of chatIds) if (!isNumericId(id)) chatChanges.confirm(id, chatChange);
  const knownIds = chatIds.filter(isNumericId);
  if (knownIds.length === 0) return;
  try {
    await chatChanges.make(knownIds, chatChange, send);
  } catch (error) {
    const chats = knownIds.flatMap((id) => findChat(id) ?? []);
    toastChatsRefusal(failure, chats, error);
  }
}
