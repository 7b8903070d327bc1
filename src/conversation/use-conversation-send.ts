import { useMemo } from 'react';
import type { Attachment, Message } from '../core/records/message';
import { findMessage, useChatStore } from '../core/stores/chat-store';
import { saveEditedMessage } from '../composer/save-edited-message';
import type { SendOptions } from '../composer/sending/outbox';
import { sendConversationMessage } from '../composer/sending/send-conversation-message';
import type { ConversationView } from './view/conversation-view';

/** Sends and edits messages in the open chat. */
export const useConversationSend = (view: ConversationView) => useMemo(() => createSending(view), [view]);

function createSending({ chatId, state, history, comments }: ConversationView) {
  /**
   * Adds to a new message its topic, its post and the message it answers, and sends it. Resolves with true when the
   * message is safely stored on this device, without waiting for the service.
   */
  const handleSend = (
    text: string,
    attachments: Attachment[],
    replyToId?: string,
    options?: SendOptions,
  ): Promise<boolean> => {
    const answered = state.getState().replyTo?.message;
    const topicId = topicToWriteIn(history.state.getState().topicId, answered);
    const postId = comments.state.getState().postId ?? undefined;
    const place = { ...(topicId && { topicId }), ...(postId && { parentMessageId: postId }) };
    const message = {
      text,
      attachments,
      replyToId: replyToId ?? answered?.id,
      options: { ...options, ...place },
    };
    const countBefore = postId ? commentCountOf(chatId, postId) : 0;
    return new Promise((resolve) => {
      const sending = sendConversationMessage(chatId, message, () => resolve(true));
      state.setState({ replyTo: null });
      sending
        .then((isSent) => {
          // The count of the service may have arrived before this.
          if (isSent && postId) raiseCommentCount(chatId, postId, countBefore + 1);
          resolve(isSent);
        })
        .catch(() => resolve(false));
    });
  };

  /** Ends the edit and saves the message. */
  const handleEdit = (text: string): void => {
    const { editingMsg } = state.getState();
    if (editingMsg) void saveEditedMessage(chatId, editingMsg, text);
    state.setState({ editingMsg: null });
  };

  return { handleSend, handleEdit };
}

/** The topic of a new message. Where all topics are shown together, an answer belongs to the topic of its question. */
export const topicToWriteIn = (shownTopicId: string | null, answered?: Message): string | undefined =>
  shownTopicId ?? answered?.topicId ?? undefined;

const commentCountOf = (chatId: string, postId: string): number => findMessage(chatId, postId)?.commentCount ?? 0;

function raiseCommentCount(chatId: string, postId: string, atLeast: number): void {
  const commentCount = Math.max(commentCountOf(chatId, postId), atLeast);
  useChatStore.getState().patchMessage(chatId, postId, { commentCount });
}
