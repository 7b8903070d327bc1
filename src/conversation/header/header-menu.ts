import { clearChatMessageCache } from '../../core/cache/chat-cache';
import { getChatWebBase } from '../../core/connection/bases';
import { CHAT_HEADER_MENU } from '../../core/menu-labels';
import type { Chat } from '../../core/records/chat';
import { isDirectChat, mayManage } from '../../core/records/chat-rights';
import { handlePath } from '../../message/text/link-builder';
import { copyTextToClipboard } from '../../platform/clipboard';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import { openOverlay, reloadHistory } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';

/** What the user can do with the open chat as a whole. */
export function buildHeaderMenuItems(view: ConversationView, chat: Chat): ContextMenuItem[] {
  const copyLink: ContextMenuItem = {
    icon: 'link',
    label: CHAT_HEADER_MENU.copyLink,
    advanced: true,
    onClick: () => {
      const path = handlePath({ handle: chat.login || chat.id, kind: 'user' });
      void copyTextToClipboard(getChatWebBase() + path);
    },
  };
  const settings: ContextMenuItem = {
    icon: 'settings',
    label: CHAT_HEADER_MENU.settings,
    onClick: () => openOverlay(view.state, { kind: 'settings' }),
  };
  const refresh: ContextMenuItem = {
    icon: 'refresh',
    label: CHAT_HEADER_MENU.refresh,
    description: 'Очистить локальный кэш и загрузить заново',
    advanced: true,
    onClick: () => void readAnew(view),
  };
  return [...(chat.login || !isDirectChat(chat) ? [copyLink] : []), ...(mayManage(chat) ? [settings] : []), refresh];
}

/** For whoever doubts what they see. */
async function readAnew({ chatId, state }: ConversationView): Promise<void> {
  await clearChatMessageCache(chatId);
  reloadHistory(state);
}
