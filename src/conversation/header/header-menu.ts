import { CHAT_HEADER_MENU } from '../../core/menu-labels';
import type { Chat } from '../../core/records/chat';
import { mayManage } from '../../core/records/chat-rights';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import { openOverlay } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';

/** What the user can do with the open chat as a whole. */
export function buildHeaderMenuItems({ state }: ConversationView, chat: Chat): ContextMenuItem[] {
  const openSettings = () => openOverlay(state, { kind: 'settings' });
  return mayManage(chat) ? [{ icon: 'settings', label: CHAT_HEADER_MENU.settings, onClick: openSettings }] : [];
}
