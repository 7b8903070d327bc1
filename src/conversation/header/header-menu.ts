import { CHAT_HEADER_MENU } from '../../core/menu-labels';
import type { Chat } from '../../core/records/chat';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';

/** What the user can do with the open chat as a whole. */
export function buildHeaderMenuItems({ kind, myRole }: Chat, onOpenSettings: () => void): ContextMenuItem[] {
  const isManager = (kind === 'group' || kind === 'channel') && (myRole === 'owner' || myRole === 'admin');
  return isManager ? [{ icon: 'settings', label: CHAT_HEADER_MENU.settings, onClick: onOpenSettings }] : [];
}
