/*
 * Opens the audience overlay for a stored message. In a group, whoever sent it does not matter; in
 * a direct chat it must be the user's own, and other chats get no entry.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { isDirectChat } from '../../core/records/chat-rights';
import { openOverlay } from '../view/conversation-state';
import { isStored, type MessageAction } from './message-action';

export const showAudience: MessageAction = {
  label: MESSAGE_MENU.showAudience,
  icon: 'eye',
  isAdvanced: true,
  isOffered: ({ chat, message }) =>
    isStored(message) && (chat.kind === 'group' || (isDirectChat(chat) && message.from === 'me')),
  run: ({ view, message }) => openOverlay(view.state, { kind: 'audience', messageId: message.id }),
};
