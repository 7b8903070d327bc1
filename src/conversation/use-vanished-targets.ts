import { useEffect } from 'react';
import type { Message } from '../core/records/message';
import { messagesOf, useChatStore } from '../core/stores/chat-store';
import { tellMessagesRemoved } from '../core/stores/removal-news';
import { useLightboxStore } from '../message/viewer/lightbox-store';
import type { ConversationView } from './view/conversation-view';

/** Cancels an edit or an answer when its message is deleted, and closes the viewer. */
export function useVanishedTargets({ chatId, state }: ConversationView): void {
  useEffect(() => {
    let before = messagesOf(chatId);
    return useChatStore.subscribe(() => {
      const after = messagesOf(chatId);
      if (after === before) return;
      const { editingMsg, replyTo } = state.getState();
      if (editingMsg && wasDeleted(editingMsg.id, before, after)) state.setState({ editingMsg: null });
      if (replyTo && wasDeleted(replyTo.message.id, before, after)) state.setState({ replyTo: null });
      // After a break of the connection, no event tells of the deletion.
      const viewedId = useLightboxStore.getState().context?.messageId;
      if (viewedId && wasDeleted(viewedId, before, after)) tellMessagesRemoved({ chatId, messageIds: [viewedId] });
      before = after;
    });
  }, [chatId, state]);
}

/** Whether a message was deleted and not just unloaded. Unloading also removes all messages before it. */
export function wasDeleted(messageId: string, before: readonly Message[], after: readonly Message[]): boolean {
  const index = before.findIndex(({ id }) => id === messageId);
  const kept = new Set(after.map(({ id }) => id));
  if (index === -1 || kept.has(messageId)) return false;
  return index === 0 || after.length === 0 || before.slice(0, index).some(({ id }) => kept.has(id));
}
