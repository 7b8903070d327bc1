/*
 * Binds the requests of message rows to the state of one open chat and to the callbacks of the
 * shell around it. Answers, edits and selection change the view's state, while retrying and
 * cancelling go to the unsent messages of the chat. The object stays the same until the view,
 * `canWrite` or a profile callback changes.
 */
import { useMemo } from 'react';
import { cancelUnsentMessage, retryUnsentMessage } from '../composer/unsent-messages';
import type { Chat } from '../core/records/chat';
import { findChat } from '../core/stores/chat-store';
import { startEdit, startReply, toggleSelected } from './conversation-state';
import type { ConversationView } from './conversation-view';
import { jumpToMessage } from './jump-to-message';
import type { RowActions } from './MessageRow';

interface ShellActions {
  canWrite: boolean;
  onOpenProfile?: (chat: Chat) => void;
  onOpenUserProfile?: (userId: string) => void;
}

/** What a message of the list can ask for. Rows keep what they were drawn with, so all of it reads what holds now. */
export function useRowActions(view: ConversationView, shell: ShellActions): RowActions {
  const { canWrite, onOpenProfile, onOpenUserProfile } = shell;
  return useMemo(() => {
    const { chatId, state } = view;
    return {
      onReply: canWrite ? (message) => startReply(state, message) : undefined,
      onEdit: (message) => startEdit(state, message),
      onRetry: (message) => void retryUnsentMessage(chatId, message),
      onCancel: (message) => cancelUnsentMessage(chatId, message),
      onSelect: (messageId) => toggleSelected(state, messageId),
      onScrollToReply: (messageId) => void jumpToMessage(view, messageId),
      onForwardNameClick: onOpenUserProfile,
      // Looks the chat up at the click, so that the profile opens with its present record. Nothing
      // happens when the store no longer has the chat.
      onSenderChannelClick: () => {
        const chat = findChat(chatId);
        if (chat) onOpenProfile?.(chat);
      },
    };
  }, [view, canWrite, onOpenProfile, onOpenUserProfile]);
}
