import { useLayoutEffect, useMemo, useRef } from 'react';
import { cancelUnsentMessage, retryUnsentMessage } from '../../composer/unsent-messages';
import type { Chat } from '../../core/records/chat';
import { findChat } from '../../core/stores/chat-store';
import { startEdit, startReply, toggleSelected } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import { jumpToMessage } from '../scroll/jump-to-message';
import type { RowActions } from '../list/MessageRow';
import type { MessageReactions } from './use-message-reactions';

interface PlaceActions {
  reactions: MessageReactions;
  /** Whether an answer can be written here. */
  canWrite: boolean;
  onOpenProfile?: (chat: Chat) => void;
  onOpenUserProfile?: (userId: string) => void;
}

/** What a message of the list can ask for. Rows keep what they were drawn with, so all of it finds out what holds now. */
export function useRowActions(view: ConversationView, given: PlaceActions): RowActions {
  const latest = useRef(given);
  useLayoutEffect(() => {
    latest.current = given;
  });
  const { canWrite, reactions } = given;
  return useMemo(() => {
    const { chatId, state } = view;
    return {
      onReply: canWrite ? (message) => startReply(state, message) : undefined,
      onReact: reactions.toggleReaction,
      onQuickReact: reactions.handleQuickReact,
      onEdit: (message) => startEdit(state, message),
      onRetry: (message) => void retryUnsentMessage(chatId, message),
      onCancel: (message) => cancelUnsentMessage(chatId, message),
      onSelect: (messageId) => toggleSelected(state, messageId),
      onScrollToReply: (messageId) => void jumpToMessage(view, messageId),
      onForwardNameClick: (userId) => latest.current.onOpenUserProfile?.(userId),
      onSenderChannelClick: () => {
        const chat = findChat(chatId);
        if (chat) latest.current.onOpenProfile?.(chat);
      },
    };
  }, [view, canWrite, reactions]);
}
