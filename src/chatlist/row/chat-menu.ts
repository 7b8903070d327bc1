import { CHAT_MENU } from '../../core/list-menu-labels';
import type { Chat, ChatFolder } from '../../core/records/chat';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import type { IconName } from '../../ui/look/TCIcon';
import {
  markChatReadFromList,
  markChatUnreadFromList,
  muteChatFromList,
  setChatMuted,
  toggleChatArchived,
  toggleChatPinned,
} from '../../chats/chat-actions';
import { toastRefusal } from '../../ui/layers/refusals';
import { confirmAndClearSavedMessages, confirmAndDeleteChat } from '../../chats/chat-removal';
import { isUnread } from './preview';

export type ToggleFolder = (folder: ChatFolder, chatId: string) => Promise<unknown>;

/** The place where a chat's menu opens. Entries that need a missing option are left out. */
export interface ChatMenuPlace {
  /** The folder whose chats are on screen. */
  currentFolder?: ChatFolder;
  folders?: readonly ChatFolder[];
  onToggleFolder?: ToggleFolder;
  /** Starts selecting several chats, with this one selected. */
  onSelect?: () => void;
  /** Closes the chat, if it is open. */
  onClose?: () => void;
  onRemoved?: (chatId: string) => void;
}

type ChatEntryName = 'read' | 'pin' | 'sound' | 'place' | 'folders' | 'select' | 'clear' | 'remove';

/** One action on a chat, for a menu, a button or a settings row. */
export interface ChatEntry extends ContextMenuItem {
  name: ChatEntryName;
  label: string;
  icon: IconName;
  /** The label and icon for places with little room. */
  short?: { label: string; icon: IconName };
}

/** The actions on a chat, in the order of its menu. A chat that exists only on this device has none. */
export function buildChatMenuItems(chat: Chat, place: ChatMenuPlace): ChatEntry[] {
  if (chat.systemVirtual) return [];
  const { folders = [], onToggleFolder, onSelect } = place;
  return [
    readEntry(chat, place),
    {
      name: 'pin',
      icon: 'pin',
      label: chat.pinned ? CHAT_MENU.unpin : CHAT_MENU.pin,
      onClick: () => toggleChatPinned(chat),
    },
    soundEntry(chat),
    placeEntry(chat, place),
    ...(onToggleFolder && folders.length > 0 ? [foldersEntry(chat, folders, onToggleFolder)] : []),
    ...(onSelect ? [selectEntry(onSelect)] : []),
    ...removalEntries(chat, place.onRemoved),
  ];
}

/** Selected actions in the given order, for a swiped row, the header or the profile. */
export const pickChatEntries = (chat: Chat, place: ChatMenuPlace, names: readonly ChatEntryName[]): ChatEntry[] => {
  const entries = buildChatMenuItems(chat, place);
  return names.flatMap((name) => entries.find((entry) => entry.name === name) ?? []);
};

function readEntry(chat: Chat, { onClose }: ChatMenuPlace): ChatEntry {
  if (isUnread(chat)) {
    return { name: 'read', icon: 'check', label: CHAT_MENU.markRead, onClick: () => markChatReadFromList(chat.id) };
  }
  const markUnread = () => {
    onClose?.();
    markChatUnreadFromList(chat.id);
  };
  return { name: 'read', icon: 'bell', label: CHAT_MENU.markUnread, onClick: markUnread };
}

/** A press turns the sound on or off. A menu also offers to mute the chat for some time. */
function soundEntry({ id, muted }: Chat): ChatEntry {
  const onClick = () => setChatMuted(id, !muted);
  if (muted) {
    const short = { icon: 'bell', label: 'Звук выключен' } as const;
    return { name: 'sound', icon: 'bell', label: CHAT_MENU.unmute, short, onClick };
  }
  const muteFor = (minutes: number) => () => muteChatFromList(id, minutes);
  return {
    name: 'sound',
    icon: 'mute',
    label: CHAT_MENU.mute,
    short: { icon: 'mute', label: 'Звук включен' },
    onClick,
    submenu: [
      { icon: 'clock', label: 'На 1 час', onClick: muteFor(60) },
      { icon: 'clock', label: 'На 8 часов', onClick: muteFor(8 * 60) },
      { icon: 'calendar', label: 'На 1 день', onClick: muteFor(24 * 60) },
      { icon: 'mute', label: 'Навсегда', onClick: muteFor(0) },
    ],
  };
}

/** Removes the chat from the folder on screen. Outside a folder, moves the chat to the archive or back. */
function placeEntry(chat: Chat, { currentFolder, onToggleFolder }: ChatMenuPlace): ChatEntry {
  if (currentFolder && onToggleFolder) {
    return {
      name: 'place',
      icon: 'folder',
      label: `Убрать из «${currentFolder.name}»`,
      short: { icon: 'folder', label: 'Из папки' },
      onClick: () => {
        // If another device has removed it since, toggling would bring it back.
        if (currentFolder.chatIds.includes(chat.id)) toggleFolder(onToggleFolder, currentFolder, chat.id);
      },
    };
  }
  return {
    name: 'place',
    icon: 'archive',
    label: chat.archived ? CHAT_MENU.unarchive : CHAT_MENU.archive,
    short: { icon: 'archive', label: chat.archived ? 'Из архива' : 'Архив' },
    onClick: () => toggleChatArchived(chat),
  };
}

const selectEntry = (onSelect: () => void): ChatEntry => ({
  name: 'select',
  icon: 'check-sq',
  label: CHAT_MENU.select,
  advanced: true,
  onClick: onSelect,
});

function foldersEntry(chat: Chat, folders: readonly ChatFolder[], onToggleFolder: ToggleFolder): ChatEntry {
  return {
    name: 'folders',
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

/** When the service refuses, the tab stays as it was and the user is told. */
function toggleFolder(onToggleFolder: ToggleFolder, folder: ChatFolder, chatId: string): void {
  onToggleFolder(folder, chatId).catch((error: unknown) => toastRefusal('Не удалось изменить папку', error));
}

function removalEntries(chat: Chat, onRemoved: ChatMenuPlace['onRemoved']): ChatEntry[] {
  const remove: ChatEntry = {
    name: 'remove',
    ...removalLook(chat),
    short: { icon: 'trash', label: 'Удалить' },
    danger: true,
    onClick: () => void confirmAndDeleteChat(chat, onRemoved),
  };
  if (!chat.saved) return [remove];
  const clear = () => void confirmAndClearSavedMessages(chat);
  return [
    { name: 'clear', icon: 'trash', label: CHAT_MENU.clearHistory, advanced: true, danger: true, onClick: clear },
    remove,
  ];
}

function removalLook({ saved, kind, myRole }: Chat): Pick<ChatEntry, 'icon' | 'label'> {
  if (saved) return { icon: 'trash', label: CHAT_MENU.deleteSaved };
  if (kind === 'dm' || kind === 'secret') return { icon: 'trash', label: CHAT_MENU.deleteChat };
  if (myRole !== 'owner') return { icon: 'power', label: CHAT_MENU.leave };
  return { icon: 'trash', label: OWNER_LABELS[kind] };
}

const OWNER_LABELS = {
  channel: CHAT_MENU.deleteChannel,
  group: CHAT_MENU.deleteGroup,
  bot: CHAT_MENU.deleteBot,
} as const;
