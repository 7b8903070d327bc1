import type { Chat } from '../../core/records/chat';
import type { MenuPoint } from '../../ui/menu/context-menu-position';
import { ContextMenu } from '../../ui/menu/ContextMenu';
import type { ConversationView } from '../view/conversation-view';
import { buildHeaderMenuItems } from './header-menu';

interface HeaderMenuProps {
  view: ConversationView;
  chat: Chat;
  point: MenuPoint;
  onClose: () => void;
}

export function HeaderMenu({ view, chat, point, onClose }: HeaderMenuProps) {
  return (
    <ContextMenu
      {...point}
      title={chat.name}
      subtitle="Действия с чатом"
      items={buildHeaderMenuItems(view, chat)}
      customizationScope="chatHeader"
      onClose={onClose}
    />
  );
}
