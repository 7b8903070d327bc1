/*
 * Hands messages to the rest of the app for forwarding by emitting an event with the source chat
 * and the message ids; the message menu and the selection share this path.
 */
import { emitAppEvent } from '../../core/events';
import { MESSAGE_MENU } from '../../core/menu-labels';
import { isUnreadable } from '../../core/secret/cipher';
import { endSelection } from '../view/conversation-state';
import type { MessageAction } from './message-action';

export const forward: MessageAction = {
  label: MESSAGE_MENU.forward,
  icon: 'share',
  isQuick: true,
  // A message that can't be decrypted has nothing readable to pass on.
  isOffered: ({ message }) => !isUnreadable(message),
  run: ({ chat, message }) => forwardFrom(chat.id, [message.id]),
  forSelection: {
    label: MESSAGE_MENU.forward,
    icon: 'share',
    // One unreadable message among the selected ones disables the button for all of them.
    isEnabled: ({ messages }) => !messages.some(isUnreadable),
    run: ({ view, chat, messages }) => {
      forwardFrom(
        chat.id,
        messages.map(({ id }) => id),
      );
      // Comes last, when the ids have already been handed over.
      endSelection(view.state);
    },
  },
};

const forwardFrom = (chatId: string, messageIds: readonly string[]) =>
  emitAppEvent('chat-forward-message', { chatId, messageIds });
