/*
 * Starts a reply to the message in the open conversation.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { mayWrite } from '../../core/records/chat-rights';
import { startReply } from '../view/conversation-state';
import type { MessageAction } from './message-action';

export const reply: MessageAction = {
  label: MESSAGE_MENU.reply,
  icon: 'reply',
  isQuick: true,
  // Open comments allow a reply even in a chat where the user may not write.
  isOffered: ({ chat, isThreadOpen }) => isThreadOpen || mayWrite(chat),
  run: ({ view, message }) => startReply(view.state, message),
};
