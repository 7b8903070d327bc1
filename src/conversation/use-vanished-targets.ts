import { useEffect } from 'react';
import type { Message } from '../core/records/message';
import { findAgain, messagesOf, useChatStore } from '../core/stores/chat-store';
import { tellMessagesRemoved } from '../core/stores/removal-news';
import { isNumericId } from '../core/text/ids';
import { useLightboxStore } from '../message/viewer/lightbox-store';
import { closeOverlay, messageIdsOf } from './view/conversation-state';
import type { ConversationView } from './view/conversation-view';

/**
 * Cancels an edit or an answer when its message is deleted, and closes the viewer and what else was opened for it. If the
 * message was only sent meanwhile, they go on with its new id, and so does a selection. The answer also shows corrections.
 */
export function useVanishedTargets({ chatId, state }: ConversationView): void {
  useEffect(() => {
    let before = messagesOf(chatId);
    return useChatStore.subscribe(() => {
      const after = messagesOf(chatId);
      if (after === before) return;
      const { editingMsg, replyTo, selectedIds, overlay } = state.getState();
      const { context } = useLightboxStore.getState();
      const viewedId = context?.messageId;
      const openedFor = messageIdsOf(overlay);
      const isLeft = (messageId: string) => findAgain(chatId, messageId) !== undefined;
      const isGone = (messageId: string) => !isLeft(messageId) && wasDeleted(messageId, before, after);
      const findSent = (messageId: string) => {
        const message = findAgain(chatId, messageId);
        return message?.id === messageId ? undefined : message;
      };

      if (editingMsg && isGone(editingMsg.id)) {
        tellMessagesRemoved({ chatId, messageIds: [editingMsg.id] });
        state.setState({ editingMsg: null });
      }
      const answered = replyTo && findAgain(chatId, replyTo.message.id);
      if (answered && answered !== replyTo.message) state.setState({ replyTo: { ...replyTo, message: answered } });
      else if (replyTo && isGone(replyTo.message.id)) state.setState({ replyTo: null });
      const viewed = viewedId && findSent(viewedId);
      if (viewed) useLightboxStore.setState({ context: { ...context, messageId: viewed.id } });
      // After a break of the connection, no event tells of the deletion.
      else if (viewedId && isGone(viewedId)) tellMessagesRemoved({ chatId, messageIds: [viewedId] });
      const selected = [...(selectedIds ?? [])];
      if (selected.some(findSent)) {
        state.setState({ selectedIds: new Set(selected.map((id) => findSent(id)?.id ?? id)) });
      }
      if (overlay && openedFor.some(isGone) && !openedFor.some(isLeft)) closeOverlay(state, overlay);
      before = after;
    });
  }, [chatId, state]);
}

/** Whether a message was deleted and not just unloaded. Unloading also removes all messages before it in its list. */
export function wasDeleted(messageId: string, before: readonly Message[], after: readonly Message[]): boolean {
  const message = before.find(({ id }) => id === messageId);
  const kept = new Set(after.map(({ id }) => id));
  if (!message || kept.has(messageId)) return false;
  // Unsent messages stay wherever they stand.
  const list = before.filter(
    (one) =>
      one === message || (isNumericId(one.id) && (one.parentMessageId ?? null) === (message.parentMessageId ?? null)),
  );
  const index = list.indexOf(message);
  // Before the first message there is none to tell, so the next one does.
  const witnesses = index > 0 ? list.slice(0, index) : list.slice(1, 2);
  return after.length === 0 || witnesses.length === 0 || witnesses.some(({ id }) => kept.has(id));
}
