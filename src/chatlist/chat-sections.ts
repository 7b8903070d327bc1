/** Decides which chats belong to the built-in sections, the user's folders, and their tabs. */

import type { Chat, ChatFolder } from '../core/records/chat';
import { mergeOfficialChats } from '../chats/official-chats';
import { userOfPlaceholder } from '../core/records/chat-id';
import { isDirectChat } from '../core/records/chat-rights';
import { searchable } from '../core/text/searchable';
import { entryOf } from '../core/text/values';
import { compareChatListEntries } from '../core/records/chat-order';
import { isUnread } from './row/preview';

/** The chats of a built-in section. An unknown section contains all chats. */
export function filterChatsBySection(
  chats: readonly Chat[],
  sectionId: string,
  systemChats: readonly Chat[] = [],
): Chat[] {
  if (sectionId === 'archive') return chats.filter(({ archived }) => archived);
  if (sectionId === 'system') return mergeOfficialChats(chats, systemChats);
  const listed = listChats(chats);
  const filter = entryOf(SECTION_FILTERS, sectionId);
  return filter ? listed.filter(filter) : listed;
}

const SECTION_FILTERS: Record<string, (chat: Chat) => boolean | undefined> = {
  personal: isDirectChat,
  groups: ({ kind }) => kind === 'group',
  channels: ({ kind }) => kind === 'channel',
  bots: ({ kind }) => kind === 'bot',
  unread: ({ unread }) => unread > 0,
  pinned: ({ pinned }) => pinned,
  saved: ({ saved }) => saved,
};

/** The chats for all lists but folders: without archived chats, and without people who have no messages yet. */
export const listChats = (chats: readonly Chat[], includeArchived = false): Chat[] =>
  chats.filter(({ id, archived }) => userOfPlaceholder(id) === undefined && (includeArchived || !archived));

/** Leaves out chats that the user has only previewed without joining them. */
export const withoutVisits = (chats: readonly Chat[]): Chat[] =>
  chats.filter(({ publicPreview, isMember }) => !(publicPreview && isMember === false));

export interface ChatListTab {
  key: string;
  name: string;
  /** The built-in section that the tab shows. */
  section?: string;
  /** The folder that the tab shows, if it shows no section. */
  folder?: ChatFolder;
}

const BUILT_IN_TABS: readonly ChatListTab[] = [
  { key: 'all', name: 'Все', section: 'all' },
  { key: 'system', name: 'Системные', section: 'system' },
  { key: 'direct', name: 'Чаты', section: 'personal' },
  { key: 'channels', name: 'Каналы', section: 'channels' },
  { key: 'groups', name: 'Группы', section: 'groups' },
  { key: 'bots', name: 'Боты', section: 'bots' },
];

/** The tabs that the user has not hidden. Older settings use the section's name for "Чаты". */
export function buildChatListTabs(folders: readonly ChatFolder[], hiddenIds: readonly string[]): ChatListTab[] {
  const isShown = (...ids: string[]) => !ids.some((id) => hiddenIds.includes(id));
  return [
    ...BUILT_IN_TABS.filter(({ key }) => (key === 'direct' ? isShown(key, 'personal') : isShown(key))),
    ...folders
      .filter(({ id }) => isShown(id))
      .map((folder) => ({ key: `folder:${folder.id}`, name: folder.name, folder })),
  ];
}

/** The chats of a tab. Folders also contain archived chats, and people who have no messages yet. */
export function chatsOfTab(tab: ChatListTab, chats: readonly Chat[], systemChats: readonly Chat[]): Chat[] {
  return tab.folder ? chatsInFolder(chats, tab.folder) : filterChatsBySection(chats, tab.section ?? '', systemChats);
}

export function chatsInFolder(chats: readonly Chat[], folder: ChatFolder): Chat[] {
  const ids = new Set(folder.chatIds);
  return chats.filter(({ id }) => ids.has(id));
}

/** The number of chats with unread messages, without muted and archived ones. */
export const countUnreadChats = (chats: readonly Chat[]): number =>
  chats.filter((chat) => isUnread(chat) && !chat.muted && !chat.archived).length;

/** The tab `steps` places to the right of the active one, at most the first or last tab. */
export function neighbourTab(tabs: readonly ChatListTab[], activeKey: string, steps: number): ChatListTab | undefined {
  const active = Math.max(
    0,
    tabs.findIndex(({ key }) => key === activeKey),
  );
  return tabs[Math.min(Math.max(active + steps, 0), tabs.length - 1)];
}

/** The chats in their order on screen. With a query, only those whose name contains it. */
export function listRows(chats: readonly Chat[], query: string): Chat[] {
  const part = searchable(query.trim());
  const rows = new Map<string, Chat>();
  for (const chat of chats) {
    if (!rows.has(chat.id) && (part === '' || isFound(chat, part))) rows.set(chat.id, chat);
  }
  return [...rows.values()].sort(compareChatListEntries);
}

const isFound = ({ kind, botEnabled, name }: Chat, part: string): boolean =>
  kind !== 'secret' && !(kind === 'bot' && botEnabled === false) && searchable(name).includes(part);
