/*
 * Draws the header above the chat list in one of two forms. While chats are selected it shrinks to
 * a count with a close button; otherwise it joins the title, the status line, the stories and a
 * row of buttons. Nearly all data and handlers come from the parent, and the whole set of props is
 * handed on to the buttons and from there to the builder of the menu items. The one piece of state
 * kept here is the point at which the "more" menu stands, where null means that it is closed.
 */
import { type CSSProperties, memo, type MouseEvent, type ReactNode, useState } from 'react';
import { CHAT_LIST_HEADER_MENU } from '../core/list-menu-labels';
import type { ContextMenuItem } from '../ui/menu/context-menu-items';
import { LateContextMenu } from '../ui/menu/late-context-menu';
import { type MenuPoint, menuPointBelow } from '../ui/menu/context-menu-position';
import { IconBtn } from '../ui/controls/IconBtn';
import { ScreenHeader } from '../ui/controls/ScreenHeader';
import styles from './ChatListHeader.module.css';
import { isOnline, visibleStatus } from './status-line';

export interface ChatListHeaderProps {
  title: string;
  /** The whole status line. The header shows a part of it, and the tooltip the rest. */
  status: string;
  /** The number of selected chats. During a selection the header only offers to end it. */
  selectedCount: number;
  onEndSelection: () => void;
  /**
   * Optional, and handed to the header as it is. It has no effect during a selection, because the
   * back button then ends the selection instead.
   */
  onBack?: () => void;
  /** The strip of stories, with the number of people in it. */
  stories?: { content: ReactNode; authorCount: number; onCreate: () => void };
  isSearchOpen: boolean;
  onToggleSearch: () => void;
  hasUnread: boolean;
  onMarkAllRead: () => void;
  isRefreshing: boolean;
  onRefresh: () => void;
  /**
   * Decides whether the bell is shown at all, while the unread count is only the number on it.
   * With 5 notifications and 0 unread the bell stays.
   */
  notificationCount: number;
  notificationUnreadCount: number;
  /**
   * Without this handler both the bell and the menu entry for notifications are left out.
   */
  onOpenNotifications?: () => void;
  onNewChat: () => void;
  onScan: () => void;
}

/** The header of the chat list: the status of the app, and actions for the whole list. */
export const ChatListHeader = memo(function ChatListHeader(props: ChatListHeaderProps) {
  const { title, status, selectedCount, onEndSelection, onBack, stories } = props;
  // This form passes no actions, so the buttons unmount and their menu state goes with them. A
  // menu that was open before the selection does not come back after it.
  if (selectedCount > 0) {
    return (
      <ScreenHeader
        title={`Выбрано: ${selectedCount}`}
        backIcon="close"
        onBack={onEndSelection}
        allowContentOverlay={false}
      />
    );
  }
  // A single author fits beside the title, while any other number, even 0, gets a block of its own
  // below. Without stories this is false, and the block is held back by its own check.
  const isSingleStory = stories?.authorCount === 1;
  return (
    <ScreenHeader
      title={title}
      titleAccessory={isSingleStory && <div className={styles.headerSingleStory}>{stories.content}</div>}
      subtitle={
        // A lost connection is read aloud, but not every new count.
        <span title={status} aria-live={isOnline(status) ? 'off' : 'polite'}>
          {visibleStatus(status)}
        </span>
      }
      onBack={onBack}
      actions={<Actions {...props} />}
      allowContentOverlay={false}
    >
      {stories && !isSingleStory && (
        <div
          className={styles.headerStories}
          data-authors={stories.authorCount}
          style={{ '--authors': stories.authorCount } as CSSProperties}
        >
          {stories.content}
        </div>
      )}
    </ScreenHeader>
  );
});

function Actions(props: ChatListHeaderProps) {
  const { notificationCount, notificationUnreadCount, onOpenNotifications } = props;
  const [menuPoint, setMenuPoint] = useState<MenuPoint | null>(null);

  // The same button opens and closes the menu. The point is taken from the button at the moment of
  // the press, so the menu opens below the place where the button is then.
  const toggleMenu = ({ currentTarget }: MouseEvent) => setMenuPoint(menuPoint ? null : menuPointBelow(currentTarget));

  // The bell needs a handler and at least one notification, but the menu entry needs only the
  // handler. With 0 notifications the menu is therefore the way to that screen.
  return (
    <>
      <IconBtn icon="search" title="Поиск" aria-pressed={props.isSearchOpen} onClick={props.onToggleSearch} />
      {onOpenNotifications && notificationCount > 0 && (
        <IconBtn icon="bell" title="Уведомления" count={notificationUnreadCount} onClick={onOpenNotifications} />
      )}
      <IconBtn icon="edit" title="Новое сообщение" onClick={props.onNewChat} />
      <IconBtn
        icon="more"
        title="Ещё"
        aria-label="Меню"
        aria-haspopup="menu"
        aria-expanded={menuPoint !== null}
        onClick={toggleMenu}
      />
      {menuPoint && (
        <LateContextMenu
          {...menuPoint}
          items={buildMenuItems(props)}
          customizationScope="chatListHeader"
          onClose={() => setMenuPoint(null)}
        />
      )}
    </>
  );
}

function buildMenuItems(props: ChatListHeaderProps): ContextMenuItem[] {
  const { hasUnread, stories, isRefreshing, onOpenNotifications } = props;
  // A condition must give a real `false`, because the filter below removes nothing else. That is
  // why the optional props are compared with `undefined`: a bare `stories && …` would leave
  // `undefined` in the list. A running refresh keeps its entry but disables it, so the entries
  // after it do not move.
  const items: (ContextMenuItem | false)[] = [
    hasUnread && { icon: 'check', label: 'Отметить все прочитанными', onClick: props.onMarkAllRead },
    onOpenNotifications !== undefined && { icon: 'bell', label: 'Уведомления', onClick: onOpenNotifications },
    stories !== undefined && {
      icon: 'camera-plus',
      label: CHAT_LIST_HEADER_MENU.createStory,
      onClick: stories.onCreate,
    },
    { icon: 'refresh', label: CHAT_LIST_HEADER_MENU.refresh, disabled: isRefreshing, onClick: props.onRefresh },
    {
      icon: 'qr',
      label: CHAT_LIST_HEADER_MENU.scanQr,
      description: 'Ссылки, Wi-Fi, вход в аккаунт и другое',
      onClick: props.onScan,
    },
  ];
  return items.filter((item) => item !== false);
}
