/*
 * Draws the list of chats as two screens, the main one and the archive. Both take their data and
 * handlers from one hook, which joins the chats with the shell's state, the folders and the
 * notification counts; each screen then overrides what differs. Selecting a chat makes sure that
 * the store has its record before navigating, while removing one leaves the chat first and
 * refreshes the list afterwards.
 */
import { useMemo } from 'react';
import { filterChatsBySection } from '../chatlist/chat-sections';
import { toggleChatInFolder, toggleFolderHidden } from '../chats/folders-api';
import { useDrawnChats } from '../core/realtime/chat-list-loader';
import type { Chat } from '../core/records/chat';
import { findChat, useChatStore } from '../core/stores/chat-store';
import { ChatList } from '../chatlist/ChatList';
import { useNotificationCounts } from '../notifications/inbox/notification-counts';
import { openChat } from './navigation/open-chat';
import { openChatWith } from './navigation/open-person';
import { preloadChat } from './navigation/preload-chat';
import { leaveRemovedChat } from './navigation/removed-chat';
import { switchRoute } from './navigation/routes';
import type { ScreenProps } from './screens';
import { lateBanner } from './late-banner';
import { shownChatId, useShellStore } from './shell-state';
import { useKnownRoom } from './use-known-room';
import { useChatFolders } from './use-chat-folders';

const BirthdayBanner = lateBanner('birthdays', 'calc(var(--row-height) + 2px)', () =>
  import('../contacts/friends/BirthdayBanner').then((module) => module.BirthdayBanner),
);
const BroadcastBanner = lateBanner('broadcasts', '72px', () =>
  import('../notifications/broadcasts/BroadcastBanner').then((module) => module.BroadcastBanner),
);
/** Created only once, so that a new message redraws its own row and not the banners above the list. */
const BANNERS = (
  <>
    <BroadcastBanner />
    <BirthdayBanner onOpenChat={openChatWith} />
  </>
);

/**
 * Shared, so that the list gets the same array on each render. A literal in the component would be
 * a new prop every time.
 */
const NONE: readonly Chat[] = [];

export function ChatsScreen(props: ScreenProps) {
  // Until this is true, the list counts as loading and gets no chats, stories or banners, even if
  // the chats themselves have already arrived.
  const isRoomKnown = useKnownRoom(props.isListLoading);
  const { chats, loading, ...shared } = useListProps(props);
  return (
    <ChatList
      {...shared}
      chats={isRoomKnown ? chats : NONE}
      loading={loading || !isRoomKnown}
      title="Чаты"
      storiesEnabled={isRoomKnown}
      topSlot={isRoomKnown && BANNERS}
      onOpenArchive={() => switchRoute('archive')}
    />
  );
}

export function ArchiveScreen(props: ScreenProps) {
  const { chats, ...shared } = useListProps(props);
  // Filters again when the chats change, not when only a count or the open chat does.
  const archived = useMemo(() => filterChatsBySection(chats, 'archive'), [chats]);
  return <ChatList {...shared} chats={archived} title="Архив" includeArchived hideTabs />;
}

function useListProps({ isListLoading, onRefresh, onOpenNotifications }: ScreenProps) {
  const chats = useDrawnChats(isListLoading);
  const activeId = useShellStore(shownChatId);
  const systemChats = useShellStore((state) => state.systemChats);
  const notifications = useNotificationCounts();
  const { folders, hiddenFolderIds } = useChatFolders();
  return {
    chats,
    activeId,
    folders,
    hiddenFolderIds,
    systemChats,
    notificationUnreadCount: notifications.unread,
    notificationCount: notifications.total,
    loading: isListLoading,
    onRefresh,
    onSelect: (chatId: string) => {
      const chat = chats.find(({ id }) => id === chatId);
      // While a long list is loading, the store may not have the chat yet.
      if (chat && !findChat(chatId)) useChatStore.getState().upsertChat(chat);
      // Comes after the upsert, so that the store already has the record when the chat opens. An
      // id that is not in the drawn list is opened all the same.
      openChat(chatId);
    },
    onPreload: preloadChat,
    onToggleFolder: toggleChatInFolder,
    onToggleFolderHidden: toggleFolderHidden,
    onOpenNotifications,
    onChatRemoved: (chatId: string) => {
      // Does not wait for the refresh, which may be slow or fail.
      leaveRemovedChat(chatId);
      onRefresh().catch(() => {
        // The chat has already been removed from the list.
      });
    },
  };
}
