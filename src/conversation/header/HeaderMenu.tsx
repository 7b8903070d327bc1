/*
 * Shows the context menu for one chat at a given point. Two hooks supply the scheduled count and
 * the call block, and buildHeaderMenuItems turns them, together with the view and the chat, into
 * the items. The list is built anew on each render, so it follows both values while the menu is
 * open.
 */
import { useIsCallBlocked } from '../../calls/start-call';
import type { Chat } from '../../core/records/chat';
import type { MenuPoint } from '../../ui/menu/context-menu-position';
import { ContextMenu } from '../../ui/menu/ContextMenu';
import type { ConversationView } from '../view/conversation-view';
import { buildHeaderMenuItems } from './header-menu';
import { useScheduledCount } from './use-scheduled-count';

interface HeaderMenuProps {
  view: ConversationView;
  chat: Chat;
  point: MenuPoint;
  onClose: () => void;
}

/** The menu of the open chat. */
export function HeaderMenu({ view, chat, point, onClose }: HeaderMenuProps) {
  const scheduledCount = useScheduledCount(chat.id);
  const isCallBlocked = useIsCallBlocked(chat);
  return (
    <ContextMenu
      {...point}
      title={chat.name}
      subtitle="Действия с чатом"
      items={buildHeaderMenuItems(view, chat, { scheduledCount, isCallBlocked })}
      customizationScope="chatHeader"
      onClose={onClose}
    />
  );
}
