/**
 * What the chat list does with chats. Every change stands at once; when the service refuses a pin, a mute or an
 * archive move, it is taken back, and the user learns why.
 */

import type { Chat } from '../core/records/chat';
import { watchSignedInUser } from '../core/stores/signed-in-user';
import { useChatStore } from '../core/stores/chat-store';
import { isNumericId } from '../core/text/ids';
import { markChat, markChats } from './chat-marks-api';
import { sendReadMark } from './read-mark';
import { toastRefusal } from './refusals';

const MINUTE_MS = 60_000;

export function markChatReadFromList(chatId: string): void {
  useChatStore.getState().markRead(chatId);
  if (isNumericId(chatId)) sendReadMark(chatId).catch(ignoreUntilReturn);
}

export function markAllChatsRead(chats: readonly Chat[]): void {
  for (const { id } of chats) markChatReadFromList(id);
}

/** An open chat has to be closed first, or reading it goes on. */
export function markChatUnreadFromList(chatId: string): void {
  useChatStore.getState().markUnread(chatId);
  void tellService([chatId], () => markChat(chatId, { markUnread: true }));
}

export function toggleChatPinned({ id, pinned }: Chat): void {
  const { pinChat, unpinChat } = useChatStore.getState();
  const [change, undo] = pinned ? [unpinChat, pinChat] : [pinChat, unpinChat];
  change(id);
  void tellService([id], () => markChat(id, { pinned: !pinned }), {
    undo,
    title: pinned ? 'Не удалось открепить' : 'Не удалось закрепить',
  });
}

/** Without an end, the chat stays silent until the user wants to hear it again. */
export function setChatMuted(chatId: string, muted: boolean, until?: Date): void {
  const { muteChat, unmuteChat } = useChatStore.getState();
  const [change, undo] = muted ? [muteChat, unmuteChat] : [unmuteChat, muteChat];
  change(chatId);
  const title = muted ? 'Не удалось выключить уведомления' : 'Не удалось включить уведомления';
  void changeMany([chatId], muted ? 'mute' : 'unmute', { undo, title }, until?.toISOString());
}

/** 0 minutes are for ever. */
export const muteChatFromList = (chatId: string, minutes: number): void =>
  setChatMuted(chatId, true, minutes > 0 ? new Date(Date.now() + minutes * MINUTE_MS) : undefined);

export function toggleChatArchived({ id, archived }: Chat): void {
  const { archiveChat, unarchiveChat } = useChatStore.getState();
  const [change, undo] = archived ? [unarchiveChat, archiveChat] : [archiveChat, unarchiveChat];
  change(id);
  const title = archived ? 'Не удалось вернуть из архива' : NOT_ARCHIVED;
  void changeMany([id], archived ? 'unarchive' : 'archive', { undo, title });
}

export function archiveSelectedChats(chats: readonly Chat[]): void {
  const { archiveChat, unarchiveChat } = useChatStore.getState();
  const ids = chats.filter(({ archived }) => !archived).map(({ id }) => id);
  for (const id of ids) archiveChat(id);
  void changeMany(ids, 'archive', { undo: unarchiveChat, title: NOT_ARCHIVED });
}

const NOT_ARCHIVED = 'Не удалось убрать в архив';

/** What follows when the service refuses a change. */
interface Refused {
  undo: (chatId: string) => void;
  title: string;
}

const changeMany = (chatIds: string[], action: Parameters<typeof markChats>[1], refused: Refused, value?: string) => {
  const known = chatIds.filter(isNumericId);
  return tellService(known, () => markChats(known, action, value), refused);
};

/** What the service does not know yet is changed on this device alone. */
async function tellService(chatIds: string[], request: () => Promise<void>, refused?: Refused): Promise<void> {
  if (!chatIds.some(isNumericId)) return;
  const isSameUser = watchSignedInUser();
  try {
    await request();
  } catch (error) {
    if (!refused || !isSameUser()) return;
    chatIds.forEach(refused.undo);
    toastRefusal(refused.title, error);
  }
}

function ignoreUntilReturn() {
  // The chat counts as read here; the service learns of it as soon as it can be reached.
}
