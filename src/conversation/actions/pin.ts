/*
 * Offers to pin a message or to unpin it, depending on whether the chat lists it as pinned.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { mayPin } from '../../core/records/chat-rights';
import { askAbout } from '../view/conversation-state';
import { isStored, type MessageAction, type MessageContext } from './message-action';

export const pin: MessageAction = {
  label: (context) => (isPinned(context) ? MESSAGE_MENU.unpin : MESSAGE_MENU.pin),
  icon: 'pin',
  isOffered: ({ message, chat }) => isStored(message) && mayPin(chat),
  run: (context) => {
    const { view, message } = context;
    // Changes nothing yet: it only puts a question into the state of the view, with the direction
    // that holds at the click.
    askAbout(view.state, { about: isPinned(context) ? 'unpin' : 'pin', messageId: message.id });
  },
};

const isPinned = ({ chat, message }: MessageContext): boolean =>
  chat.pinnedMessages?.some(({ id }) => id === message.id) ?? false;
