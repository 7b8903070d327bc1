import { CHAT_HEADER_MENU } from '../../core/menu-labels';
import type { Chat } from '../../core/records/chat';
import { mayManage } from '../../core/records/chat-rights';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';

/** What the user can do with the open chat as a whole. */
export function buildHeaderMenuItems(chat: Chat, onOpenSettings: () => void): ContextMenuItem[] {
  return mayManage(chat) ? [{ icon: 'settings', label: CHAT_HEADER_MENU.settings, onClick: onOpenSettings }] : [];
}
