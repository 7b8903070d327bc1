import {
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { returnToWriting } from '../composer/return-to-writing';
import { connectActiveProxy } from '../core/connection/proxy-check';
import { goToPage } from '../core/page-address';
import type { Chat, ChatFolder } from '../core/records/chat';
import { findChat } from '../core/stores/chat-store';
import { useProxyStore } from '../core/stores/proxy-store';
import { isKeyboardInUse } from '../core/user-acts';
import { runWhenIdle } from '../platform/browser/idle';
import { cn } from '../ui/cn';
import { TCIcon } from '../ui/look/TCIcon';
import { LateContextMenu } from '../ui/menu/late-context-menu';
import { useMediaQuery } from '../ui/hooks/use-media-query';
import { nameHeir } from '../ui/focus/lost-focus';
import { useStableCallbacks } from '../ui/hooks/use-stable-callbacks';
import { ArchiveRow } from './row/ArchiveRow';
import { archiveSelectedChats, markAllChatsRead } from '../chats/chat-actions';
import { type ChatMenuPlace, pickChatEntries, type ToggleFolder } from './row/chat-menu';
import { confirmBulkDelete } from '../chats/chat-removal';
import { chatsInFolder, listRows } from './chat-sections';
import styles from './ChatList.module.css';
import { ChatListHeader } from './ChatListHeader';
import { ChatListOverlay, type Overlay, preloadOverlays } from './ChatListOverlay';
import { ChatRows } from './row/ChatRows';
import { ChatSearch, SearchBackStep } from './ChatSearch';
import { FolderTabs } from './FolderTabs';
import { ListEnd } from './ListEnd';
import { isUnread } from './row/preview';
import { SelectionBar } from './SelectionBar';
import { useStatusLine } from './status-line';
import { useChatSelection } from './gestures/use-chat-selection';
import { useChatTabs } from './use-chat-tabs';
import { useHeaderStories } from './use-header-stories';
import { useListGestures } from './gestures/use-list-gestures';
import { createSeenRows } from './gestures/seen-rows';
import { useRowDisplay } from './row/use-row-display';

interface ChatListProps {
  chats: readonly Chat[];
  /** The chat open in the main pane. */
  activeId?: string | null;
  /** Opens a chat. An empty id closes the open one. */
  onSelect?: (chatId: string) => void;
  title?: string;
  onBack?: () => void;
  /** The list is being loaded. */
  loading?: boolean;
  includeArchived?: boolean;
  hideTabs?: boolean;
  folders?: readonly ChatFolder[];
  /** Tabs and folders that the user does not want to see. */
  hiddenFolderIds?: readonly string[];
  onToggleFolder?: ToggleFolder;
  onToggleFolderHidden?: (folderId: string) => void;
  onRefresh?: () => Promise<unknown>;
  onChatRemoved?: (chatId: string) => void;
  /** Loads messages of a chat that the user may open next. */
  onPreload?: (chatId: string, options?: { network?: boolean }) => void;
  /** The official accounts that the service offers. */
  systemChats?: readonly Chat[];
  notificationUnreadCount?: number;
  notificationCount?: number;
  onOpenArchive?: () => void;
  onOpenNotifications?: () => void;
  /** Shown between the header and the chats. */
  topSlot?: ReactNode;
  /** Whether the header shows the stories of friends. */
  storiesEnabled?: boolean;
}

const NONE: readonly never[] = [];
/** Up to this many chats, the list also offers a button for a new chat. */
const SHORT_LIST = 3;
/** The buttons that a swipe uncovers. */
const SWIPE_ENTRIES = ['sound', 'place', 'remove'] as const;
/** The height of a phone in landscape, or of a window with a large zoom. The styles use the same. */
const LOW_WINDOW = '(max-height: 540px)';
/** Starts selecting only after the click that closed the menu is over. */
const SELECT_DELAY_MS = 50;

/** The pane with the user's chats. */
export function ChatList(props: ChatListProps) {
  const { chats, activeId = null, title = 'Чаты', loading = false, includeArchived = false, folders = NONE } = props;
  const { onSelect = ignore, onPreload = ignore, onBack, onToggleFolder, onOpenArchive, onChatRemoved } = props;
  const panel = useRef<HTMLDivElement>(null);
  const rowList = useRef<HTMLDivElement>(null);
  /** The element that scrolls. In a low window this is the whole panel, so that the chats get the full height. */
  const list = useMediaQuery(LOW_WINDOW) ? panel : rowList;
  const [overlay, setOverlay] = useState<Overlay | null>(null);
  /** Null while the search box is closed. */
  const [query, setQuery] = useState<string | null>(null);
  const display = useRowDisplay();
  const stories = useHeaderStories(props.storiesEnabled === true);
  const refresh = useRefresh(props.onRefresh);
  useProxy();
  useFocusAfterChat(list, activeId);
  useNewChatShortcut(() => setOverlay({ kind: 'new-chat' }));
  useEffect(() => {
    if (!loading) runWhenIdle(preloadOverlays);
  }, [loading]);

  const { currentFolder, ...tabs } = useChatTabs({
    chats,
    folders,
    includeArchived,
    systemChats: props.systemChats ?? NONE,
    hiddenFolderIds: props.hiddenFolderIds ?? NONE,
    hasTabs: !props.hideTabs && !onBack,
    hasCounts: !loading,
  });
  const selection = useChatSelection(tabs.listed);
  const rows = useMemo(() => listRows(tabs.listed, query ?? ''), [tabs.listed, query]);
  // Of a long list, only the first chats are there at once. Nothing is counted before the others.
  const counted = loading ? NONE : rows;
  const unreadRows = counted.filter(isUnread);
  const hasTabs = tabs.tabs.length > 0;
  const hasRows = rows.length > 0;
  // A row can be pressed as soon as it is painted, and the network may be gone a moment later.
  useEffect(() => {
    if (hasRows) requestAnimationFrame(() => setTimeout(LateContextMenu.preload));
  }, [hasRows]);
  const isSearching = query !== null && !selection.isOn;
  const hasArchiveRow = onOpenArchive !== undefined && query === null && !selection.isOn;
  const hasNewChatButton = !selection.isOn && !loading && rows.length <= SHORT_LIST;

  const status = useStatusLine({
    isLoading: loading || refresh.isRunning,
    chatCount: counted.length,
    unreadCount: unreadRows.reduce((sum, { unread }) => sum + Math.max(unread, 1), 0),
    showsCounts: display.showsCounts,
  });

  /** The keys then belong to the chats, and afterwards again to the open one. */
  const beginSelection = (chatId: string) => {
    selection.start(chatId);
    findRow(list, chatId)?.focus({ preventScroll: true });
  };
  const endSelection = () => {
    selection.clear();
    if (!isKeyboardInUse()) returnToWriting();
  };

  const menuPlaceOf = (chat: Chat): ChatMenuPlace => ({
    currentFolder,
    folders,
    onToggleFolder,
    onSelect: () => setTimeout(() => beginSelection(chat.id), SELECT_DELAY_MS),
    onClose: () => {
      if (chat.id === activeId) onSelect('');
    },
    onRemoved: onChatRemoved,
  });

  const [seen] = useState(createSeenRows);
  const { callbacks, rowIds, pull } = useListGestures({
    seen,
    list,
    activeId,
    selection,
    hasTabs,
    canPull: hasArchiveRow,
    onSelect,
    onPreload,
    onTurnTabs: tabs.turn,
    onPeek: (chat) => setOverlay({ kind: 'peek', chat: wholeChat(chat) }),
    onMenu: (chat, x, y) => {
      if (!chat.systemVirtual) setOverlay({ kind: 'menu', chat: wholeChat(chat), x, y });
    },
  });

  const { swipeEntriesOf } = useStableCallbacks({
    swipeEntriesOf: (chat: Chat) => pickChatEntries(wholeChat(chat), menuPlaceOf(chat), SWIPE_ENTRIES),
  });

  const header = useStableCallbacks({
    onEndSelection: endSelection,
    onToggleSearch: () => setQuery(query === null ? '' : null),
    onMarkAllRead: () => markAllChatsRead(unreadRows),
    onRefresh: () => void refresh.run(),
    onNewChat: () => setOverlay({ kind: 'new-chat' }),
    onScan: () => setOverlay({ kind: 'scanner' }),
  });

  return (
    <div
      ref={panel}
      className={styles.panel}
      onScrollCapture={rowIds.swipedId === null ? undefined : callbacks.closeSwipedRow}
    >
      <ChatListHeader
        {...header}
        title={title}
        status={status}
        selectedCount={selection.ids.length}
        onBack={onBack}
        stories={stories}
        isSearchOpen={query !== null}
        hasUnread={unreadRows.length > 0}
        isRefreshing={refresh.isRunning}
        notificationCount={props.notificationCount ?? 0}
        notificationUnreadCount={props.notificationUnreadCount ?? 0}
        onOpenNotifications={props.onOpenNotifications}
      />
      {isSearching && <ChatSearch query={query} onChange={setQuery} onClose={() => setQuery(null)} />}
      {isSearching && activeId === null && <SearchBackStep onBack={() => setQuery(null)} />}

      {!selection.isOn && props.topSlot}
      <div data-keeps-focus={activeId && 'menu'} className={styles.sheet}>
        {hasTabs && (
          <FolderTabs
            tabs={tabs.tabs}
            activeKey={tabs.activeKey}
            onPick={tabs.pick}
            onMarkRead={(folder) => markAllChatsRead(chatsInFolder(chats, folder).filter(isUnread))}
            onToggleHidden={props.onToggleFolderHidden}
          />
        )}
        <div
          ref={rowList}
          className={cn(styles.list, hasNewChatButton && styles.belowButton)}
          aria-busy={refresh.isRunning || (loading && rows.length > 0)}
          {...pull.listHandlers}
        >
          {hasArchiveRow && <ArchiveRow ref={pull.slide} isRevealed={pull.isRevealed} onOpen={onOpenArchive} />}
          <ChatRows
            {...rowIds}
            list={list}
            rows={rows}
            resetKey={[tabs.activeKey, includeArchived, query].join()}
            seen={seen}
            callbacks={callbacks}
            display={display}
            activeId={activeId}
            selectedIds={selection.ids}
            swipeEntriesOf={swipeEntriesOf}
          />
          <ListEnd
            listed={tabs.listed}
            hasRows={hasRows}
            isLoading={loading}
            query={isSearching ? query : ''}
            onOpen={(chatId) => {
              onSelect(chatId);
              setQuery(null);
            }}
          />
        </div>
        {hasNewChatButton && (
          <button type="button" aria-label="Новый чат" className={styles.newChat} onClick={header.onNewChat}>
            <TCIcon name="edit" size={22} />
          </button>
        )}
        {selection.isOn && (
          <SelectionBar
            count={selection.ids.length}
            onArchive={() => {
              endSelection();
              archiveSelectedChats(chats.filter(({ id }) => selection.ids.includes(id)));
            }}
            onDelete={() => void confirmBulkDelete(selection.ids, endSelection, onChatRemoved)}
            onEnd={endSelection}
          />
        )}
      </div>
      {overlay && (
        <ChatListOverlay
          overlay={overlay}
          placeOf={menuPlaceOf}
          onChatCreated={(chatId) => {
            setOverlay(null);
            onSelect(chatId);
          }}
          onClose={() => setOverlay(null)}
        />
      )}
    </div>
  );
}

/** The rows receive only the last message of their chat, so actions need the full record. */
const wholeChat = (chat: Chat): Chat => findChat(chat.id) ?? chat;

const findRow = (list: RefObject<HTMLElement | null>, chatId: string) =>
  list.current?.querySelector<HTMLElement>(`[data-chat-id="${CSS.escape(chatId)}"]`);

/** Reloads the list. Only one reload runs at a time. */
function useRefresh(onRefresh: ChatListProps['onRefresh']) {
  const [isRunning, setIsRunning] = useState(false);
  const run = async () => {
    if (!onRefresh || isRunning) return;
    setIsRunning(true);
    try {
      await onRefresh();
    } catch {
      // The current list stays, and the status line shows the connection problem.
    }
    setIsRunning(false);
  };
  return { isRunning, run };
}

/** When the user leaves a chat, the focus returns to its row. */
function useFocusAfterChat(list: RefObject<HTMLElement | null>, activeId: string | null): void {
  const lastId = useRef(activeId);
  useLayoutEffect(() => {
    const leftId = lastId.current;
    lastId.current = activeId;
    if (leftId === null || activeId !== null) return;
    nameHeir(() => findRow(list, leftId));
  }, [list, activeId]);
}

/** Handles the shortcut "Новый чат" of the installed app. */
function useNewChatShortcut(onNewChat: () => void): void {
  const open = useEffectEvent(onNewChat);
  useEffect(() => {
    if (new URLSearchParams(location.search).get('action') !== 'new-chat') return;
    open();
    goToPage(location.pathname, { replace: true }); // Otherwise a reload would open the dialog again.
  }, []);
}

/** Connects to the user's chosen proxy again, if none is connected. */
function useProxy(): void {
  useEffect(() => {
    const { activeId, connectedId } = useProxyStore.getState();
    if (activeId && !connectedId) void connectActiveProxy();
  }, []);
}

function ignore() {
  // The list can also be shown without a place to open chats.
}
