import { useEffect } from 'react';
import { findAgain, findMessage, useChatStore } from '../core/stores/chat-store';
import { onMessagesRemoved, type Removal, tellMessagesRemoved } from '../core/stores/removal-news';
import { useLightboxStore } from '../message/viewer/lightbox-store';
import { closeOverlay, messageIdsOf } from './view/conversation-state';
import type { ConversationView } from './view/conversation-view';

/**
 * Cancels an edit or an answer when its message is deleted, and closes what else was opened for it. If the message was only
 * sent meanwhile, the answer and the viewer go on with its new id. The answer and the edit also show corrections.
 */
export function useVanishedTargets({ chatId, state }: ConversationView): void {
  useEffect(() => {
    const leaveRemoved = ({ chatId: changedId, messageIds }: Removal) => {
      if (changedId !== chatId) return;
      const isGone = (keptId: string) => messageIds?.includes(findAgain(chatId, keptId)?.id ?? keptId) ?? true;
      const isLeft = (keptId: string) => !isGone(keptId) && findAgain(chatId, keptId) !== undefined;
      const { editingMsg, replyTo, overlay } = state.getState();
      const openedFor = messageIdsOf(overlay);
      if (replyTo && isGone(replyTo.message.id)) state.setState({ replyTo: null });
      if (overlay && openedFor.some(isGone) && !openedFor.some(isLeft)) closeOverlay(state, overlay);
      if (!editingMsg || !isGone(editingMsg.id)) return;
      state.setState({ editingMsg: null });
      // The new text becomes a draft, also if the whole chat was cleared.
      if (!messageIds) tellMessagesRemoved({ chatId, messageIds: [editingMsg.id] });
    };

    const follow = () => {
      const { editingMsg, replyTo } = state.getState();
      const edited = editingMsg && findMessage(chatId, editingMsg.id);
      if (edited && edited.text !== editingMsg.text) state.setState({ editingMsg: edited });
      const answered = replyTo && findAgain(chatId, replyTo.message.id);
      if (answered && answered !== replyTo.message) state.setState({ replyTo: { ...replyTo, message: answered } });
      const { context } = useLightboxStore.getState();
      const viewed = context?.messageId && findAgain(chatId, context.messageId);
      if (!viewed || viewed.id === context.messageId) return;
      useLightboxStore.setState({ context: { ...context, messageId: viewed.id } });
    };

    const stops = [onMessagesRemoved(leaveRemoved), useChatStore.subscribe(follow)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [chatId, state]);
}
