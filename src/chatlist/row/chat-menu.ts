import { CHAT_MENU } from '../../core/menu-labels';
import type { Chat, ChatFolder } from '../../core/records/chat';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import {
  markChatReadFromList,
  markChatUnreadFromList,
  muteChatFromList,
  setChatMuted,
  toggleChatArchived,
  toggleChatPinned,
} from '../../chats/chat-actions';
import { confirmAndClearSavedMessages, confirmAndDeleteChat } from '../../chats/chat-removal';
import { isUnread } from './preview';

export type ToggleFolder = (folder: ChatFolder, chatId: string) => Promise<unknown>;

export interface ChatMenuPlace {
  /** The folder whose chats are on screen. */
  currentFolder?: ChatFolder;
  folders: readonly ChatFolder[];
  onToggleFolder?: ToggleFolder;
  /** Begins to select several chats, with this one. */
  onSelect: () => void;
  /** Closes the chat, if it is open. */
  onClose: () => void;
  onRemoved?: (chatId: string) => void;
}

/** What can be done with a chat of the list; nothing with one that lives on this device only. */
export function buildChatMenuItems(chat: Chat, place: ChatMenuPlace): ContextMenuItem[] {
  if (chat.systemVirtual) return [];
  const { currentFolder, folders, onToggleFolder } = place;
  return [
    readItem(chat, place),
    { icon: 'pin', label: chat.pinned ? CHAT_MENU.unpin : CHAT_MENU.pin, onClick: () => toggleChatPinned(chat) },
    soundItem(chat),
    currentFolder && onToggleFolder
      ? {
          icon: 'folder',
          label: `Убрать из «${currentFolder.name}»`,
          onClick: () => toggleFolder(onToggleFolder, currentFolder, chat.id),
        }
      : {
          icon: 'archive',
          label: chat.archived ? CHAT_MENU.unarchive : CHAT_MENU.archive,
          onClick: () => toggleChatArchived(chat),
        },
    ...(onToggleFolder && folders.length > 0 ? [foldersItem(chat, folders, onToggleFolder)] : []),
    { icon: 'check-sq', label: CHAT_MENU.select, advanced: true, onClick: place.onSelect },
    ...removalItems(chat, place.onRemoved),
  ];
}

/** The tab stays as it is when the service refuses. */
export function toggleFolder(onToggleFolder: ToggleFolder, folder: ChatFolder, chatId: string): void {
  onToggleFolder(folder, chatId).catch(() => {
    // The folder tells by its chats that nothing has changed.
  });
}

function readItem(chat: Chat, { onClose }: ChatMenuPlace): ContextMenuItem {
  if (isUnread(chat)) {
    return { icon: 'check', label: CHAT_MENU.markRead, onClick: () => markChatReadFromList(chat.id) };
  }
  const markUnread = () => {
    onClose();
    markChatUnreadFromList(chat.id);
  };
  return { icon: 'bell', label: CHAT_MENU.markUnread, onClick: markUnread };
}

function soundItem({ id, muted }: Chat): ContextMenuItem {
  if (muted) return { icon: 'bell', label: CHAT_MENU.unmute, onClick: () => setChatMuted(id, false) };
  const muteFor = (minutes: number) => () => muteChatFromList(id, minutes);
  return {
    icon: 'mute',
    label: CHAT_MENU.mute,
    submenu: [
      { icon: 'clock', label: 'На 1 час', onClick: muteFor(60) },
      { icon: 'clock', label: 'На 8 часов', onClick: muteFor(8 * 60) },
      { icon: 'calendar', label: 'На 1 день', onClick: muteFor(24 * 60) },
      { icon: 'mute', label: 'Навсегда', onClick: muteFor(0) },
    ],
  };
}

function foldersItem(chat: Chat, folders: readonly ChatFolder[], onToggleFolder: ToggleFolder): ContextMenuItem {
  return {
    icon: 'folder',
    label: CHAT_MENU.folders,
    description: 'Добавить или убрать',
    advanced: true,
    submenu: folders.map((folder) => ({
      icon: folder.chatIds.includes(chat.id) ? 'check' : 'folder',
      label: folder.name,
      onClick: () => toggleFolder(onToggleFolder, folder, chat.id),
    })),
  };
}

function removalItems(chat: Chat, onRemoved: ChatMenuPlace['onRemoved']): ContextMenuItem[] {
  const remove = { danger: true, onClick: () => void confirmAndDeleteChat(chat, onRemoved) };
  if (chat.saved) {
    const clear = () => void confirmAndClearSavedMessages(chat);
    return [
      { icon: 'trash', label: CHAT_MENU.clearHistory, advanced: true, danger: true, onClick: clear },
      { ...remove, icon: 'trash', label: CHAT_MENU.deleteSaved },
    ];
  }
  if (chat.kind === 'dm' || chat.kind === 'secret') return [{ ...remove, icon: 'trash', label: CHAT_MENU.deleteChat }];
  if (chat.myRole !== 'owner') return [{ ...remove, icon: 'power', label: CHAT_MENU.leave }];
  return [{ ...remove, icon: 'trash', label: OWNER_LABELS[chat.kind] }];
}

const OWNER_LABELS = {
  channel: CHAT_MENU.deleteChannel,
  group: CHAT_MENU.deleteGroup,
  bot: CHAT_MENU.deleteBot,
} as const;
