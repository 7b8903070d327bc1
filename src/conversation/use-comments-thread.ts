import { useEffect } from 'react';
import { useStore } from 'zustand';
import { onAppEvent } from '../core/events';
import { onMessagesRemoved, tellMessagesRemoved } from '../core/stores/removal-news';
import { useBackHandler } from '../ui/hooks/use-back-handler';
import { shieldFromSecondPress } from '../ui/second-press';
import { closeComments, endJump } from './scroll/jump-to-message';
import type { ConversationView } from './view/conversation-view';

/** Opens the comments on a post on request. Returns the post whose comments are shown. */
export function useCommentsThread(view: ConversationView, initialPostId?: string): string | null {
  const { chatId, comments, state } = view;
  const postId = useStore(comments.state, (thread) => thread.postId);

  useEffect(() => {
    if (initialPostId) void comments.open(initialPostId);
  }, [comments, initialPostId]);

  useEffect(() => {
    const stops = [
      // An answer or edit that was begun among the posts does not continue among the comments, and the reverse.
      comments.state.subscribe((thread, before) => {
        if (thread.postId !== before.postId) state.setState({ replyTo: null, editingMsg: null });
      }),
      onAppEvent('chat-open-comments', ({ chatId: askedChatId, messageId }) => {
        if (String(askedChatId) !== chatId || !messageId) return;
        shieldFromSecondPress();
        endJump(view);
        void comments.open(String(messageId));
      }),
      onMessagesRemoved((removal) => {
        const { postId: openId } = comments.state.getState();
        const isPostGone = removal.chatId === chatId && openId && (removal.messageIds?.includes(openId) ?? true);
        if (!isPostGone) return;
        comments.state.setState({ isPostGone });
        // Its comments have gone with it. The new text of one that was being edited becomes a draft.
        const { editingMsg } = state.getState();
        state.setState({ replyTo: null, editingMsg: null });
        if (editingMsg) tellMessagesRemoved({ chatId, messageIds: [editingMsg.id] });
      }),
      onAppEvent('chat-comments-setting-updated', ({ chatId: changedChatId, enabled }) => {
        if (changedChatId === chatId && !enabled) comments.close();
      }),
    ];
    return () => {
      for (const stop of stops) stop();
      comments.close();
    };
  }, [view, chatId, comments, state]);

  useBackHandler(() => closeComments(view), { layer: 'pane', enabled: postId !== null });
  return postId;
}
