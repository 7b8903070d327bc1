/*
 * Builds the list of actions for a chat from its kind, the user's rights, the window width and the
 * state of the view. Entries that do not apply become false in place and are filtered out at the
 * end, which keeps the menu order visible in one literal. The items either change the view's state
 * or start an asynchronous action whose promise is dropped with void.
 */
import { isChatOfTwo } from '../../calls/start-call';
import { clearChatMessageCache } from '../../core/cache/chat-cache';
import { getChatWebBase } from '../../core/connection/bases';
import { CHAT_HEADER_MENU } from '../../core/menu-labels';
import type { Chat } from '../../core/records/chat';
import { isDirectChat, isPublicPreviewOnly, mayManage } from '../../core/records/chat-rights';
import { isNumericId } from '../../core/text/ids';
import { handlePath } from '../../message/text/link-builder';
import { copyTextToClipboard } from '../../platform/browser/clipboard';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import { runLate } from '../../ui/layers/late';
import { beginCall } from './begin-call';
import { openOverlay, type Overlay, reloadHistory, toggleSearch } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';

/** The menu of actions for the whole chat. */
export function buildHeaderMenuItems(
  view: ConversationView,
  chat: Chat,
  { scheduledCount, isCallBlocked }: { scheduledCount: number; isCallBlocked: boolean },
): ContextMenuItem[] {
  // Returns a handler and opens nothing by itself, so its result can be given directly as onClick.
  const open = (overlay: Overlay) => () => openOverlay(view.state, overlay);
  // A chat that is merely previewed gets no scheduled or important item.
  const isInside = !isPublicPreviewOnly(chat);
  // Read once per build, so a resize alone does not change the items. The limit has to agree with
  // the width at which the header hides its wideOnly buttons, or search and dates would be offered
  // twice or not at all.
  const isNarrow = matchMedia('(max-width: 767px)').matches;
  // Read without a subscription: this is the value at the time of building. Date jumping is left
  // out while comments are open, as it is in the header.
  const isThreadOpen = view.comments.state.getState().postId !== null;
  const hasCalls = isChatOfTwo(chat);
  const items: (ContextMenuItem | false)[] = [
    // A wide header has buttons for the next two items.
    isNarrow && { icon: 'search', label: CHAT_HEADER_MENU.search, onClick: () => toggleSearch(view.state) },
    isNarrow &&
      !isThreadOpen && { icon: 'calendar', label: CHAT_HEADER_MENU.goToDate, onClick: open({ kind: 'dates' }) },
    hasCalls && {
      icon: 'phone',
      label: CHAT_HEADER_MENU.audioCall,
      disabled: isCallBlocked,
      // beginCall asks for confirmation and shows a toast when the start fails, so nothing here
      // needs to wait for it.
      onClick: () => void beginCall(chat, 'audio'),
    },
    hasCalls && {
      icon: 'video',
      label: CHAT_HEADER_MENU.videoCall,
      disabled: isCallBlocked,
      onClick: () => void beginCall(chat, 'video'),
    },
    (Boolean(chat.login) || !isDirectChat(chat)) && {
      icon: 'link',
      label: CHAT_HEADER_MENU.copyLink,
      advanced: true,
      onClick: () => void copyChatLink(chat),
    },
    isInside &&
      isNumericId(chat.id) && {
        icon: 'calendar',
        label: CHAT_HEADER_MENU.scheduled,
        description: scheduledCount > 0 ? `${scheduledCount} ожидают отправки` : undefined,
        onClick: open({ kind: 'scheduled' }),
      },
    isInside &&
      chat.kind !== 'group' &&
      chat.kind !== 'channel' && {
        icon: 'star',
        label: CHAT_HEADER_MENU.important,
        onClick: open({ kind: 'important' }),
      },
    {
      icon: 'download',
      label: CHAT_HEADER_MENU.export,
      advanced: true,
      onClick: () => void runLate(loadExport, ({ exportChat }) => exportChat(chat.id)),
    },
    mayManage(chat) && {
      icon: 'settings',
      label: CHAT_HEADER_MENU.settings,
      onClick: open({ kind: 'settings' }),
    },
    {
      icon: 'refresh',
      label: CHAT_HEADER_MENU.refresh,
      description: 'Очистить локальный кэш и загрузить заново',
      advanced: true,
      onClick: () => void readAnew(view),
    },
  ];
  // Removes false and nothing else, so each condition above must yield a real boolean. A bare
  // chat.login could leave an empty string or undefined in the list, hence the Boolean() around
  // it.
  return items.filter((item) => item !== false);
}

/**
 * A dynamic import, so loading the menu does not pull in the export code.
 */
const loadExport = () => import('../export/export-chat');

/**
 * The operator || makes an empty login fall back to the id, which ?? would not do. A direct chat
 * without a login does not get here, because its item is left out.
 */
const copyChatLink = ({ id, login }: Chat): Promise<boolean> =>
  copyTextToClipboard(getChatWebBase() + handlePath({ handle: login || id, kind: 'user' }));

/** Reads the history again from the service, for users who doubt what the list shows. */
async function readAnew({ chatId, state }: ConversationView): Promise<void> {
  // Has to finish before the reload, which could otherwise find the old entries again. If clearing
  // fails, the reload does not take place.
  await clearChatMessageCache(chatId);
  reloadHistory(state);
}
