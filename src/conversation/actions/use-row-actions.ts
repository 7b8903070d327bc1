/*
 * Binds everything a message row can ask for to the view of the open chat. Some callbacks work out
 * what to offer, some change the view's state by opening overlays or selecting, and others pass
 * the request on, for example to retry an unsent message or to jump to a reply. Profiles are
 * opened by the optional handlers of the caller; without them those clicks do nothing.
 */
import { cancelUnsentMessage, retryUnsentMessage } from '../../composer/unsent-messages';
import type { Chat } from '../../core/records/chat';
import { findChat } from '../../core/stores/chat-store';
import type { RowActions } from '../../message/bubble/row-actions';
import { useStableCallbacks } from '../../ui/hooks/use-stable-callbacks';
import { jumpToMessage } from '../scroll/jump-to-message';
import { openOverlay, toggleSelected } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import { doubleTapActionOf } from './double-tap';
import { toggleReaction } from './message-reactions';
import { menuItemsOf, quickActionsOf, swipeActionOf } from './offered-actions';

interface RowSurroundings {
  onOpenProfile?: (chat: Chat) => void;
  onOpenUserProfile?: (userId: string) => void;
}

/** What a message in the list can ask for. The object stays the same while the chat is open. */
export function useRowActions(view: ConversationView, { onOpenProfile, onOpenUserProfile }: RowSurroundings) {
  const { chatId, state } = view;
  return useStableCallbacks({
    quickActionsOf: (message) => quickActionsOf(view, message),
    swipeActionOf: (message) => swipeActionOf(view, message),
    doubleTapActionOf,
    onContext: (message, x, y) => {
      // No menu opens while messages are being selected. The state is read at the time of the
      // event, because the callback itself does not change between renders.
      if (state.getState().selectedIds) return;
      // The items are worked out once, on opening, and travel with the overlay.
      openOverlay(state, { kind: 'message-menu', message, x, y, items: menuItemsOf(view, message) });
    },
    onSelect: (messageId) => toggleSelected(state, messageId),
    onReact: toggleReaction,
    onSeenBy: ({ id }) => openOverlay(state, { kind: 'seen-by', messageId: id }),
    onRetry: (message) => void retryUnsentMessage(chatId, message),
    onCancel: (message) => cancelUnsentMessage(chatId, message),
    onScrollToReply: (messageId) => void jumpToMessage(view, messageId),
    onForwardNameClick: (userId) => onOpenUserProfile?.(userId),
    onSenderChannelClick: () => {
      // Looked up at the click, so the handler receives the record that the store holds then.
      const chat = findChat(chatId);
      if (chat) onOpenProfile?.(chat);
    },
  } satisfies RowActions);
}
