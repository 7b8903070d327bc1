import { useMemo, useState } from 'react';
import type { Chat, ChatFolder } from '../core/records/chat';
import {
  buildChatListTabs,
  chatsOfTab,
  countUnreadChats,
  listChats,
  neighbourTab,
  withoutVisits,
} from './chat-sections';

interface ChatTabsOptions {
  chats: readonly Chat[];
  systemChats: readonly Chat[];
  folders: readonly ChatFolder[];
  hiddenFolderIds: readonly string[];
  includeArchived: boolean;
  /** Without tabs all chats are in one list. */
  hasTabs: boolean;
  /** Whether the tabs show how many of their chats are unread. */
  hasCounts: boolean;
}

/** The tabs of the chat list, and the chats of the open tab. */
export function useChatTabs(options: ChatTabsOptions) {
  const { chats, systemChats, folders, hiddenFolderIds, includeArchived, hasTabs, hasCounts } = options;
  const [activeKey, setActiveKey] = useState('all');
  const tabs = useMemo(
    () => (hasTabs ? buildChatListTabs(folders, hiddenFolderIds) : []),
    [hasTabs, folders, hiddenFolderIds],
  );
  const active = tabs.find(({ key }) => key === activeKey) ?? tabs[0];
  // The open folder was hidden or deleted.
  if (active && active.key !== activeKey) setActiveKey(active.key);

  const known = useMemo(() => withoutVisits(chats), [chats]);
  const all = useMemo(() => listChats(known, includeArchived), [known, includeArchived]);
  const lists = useMemo(
    () => new Map(tabs.map((tab) => [tab.key, tab.key === 'all' ? all : chatsOfTab(tab, known, systemChats)])),
    [tabs, all, known, systemChats],
  );

  return {
    tabs: useMemo(
      () => tabs.map((tab) => ({ ...tab, unread: hasCounts ? countUnreadChats(lists.get(tab.key) ?? []) : 0 })),
      [tabs, lists, hasCounts],
    ),
    activeKey,
    currentFolder: active?.folder,
    /** The chats of the open tab, unsorted. */
    listed: (active && lists.get(active.key)) ?? all,
    pick: setActiveKey,
    turn: (steps: number) => setActiveKey(neighbourTab(tabs, activeKey, steps)?.key ?? activeKey),
  };
}
