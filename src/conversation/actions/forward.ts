import { emitAppEvent } from '../../core/events';
import { MESSAGE_MENU } from '../../core/menu-labels';
import { endSelection } from '../view/conversation-state';
import type { MessageAction } from './message-action';

export const forward: MessageAction = {
  label: MESSAGE_MENU.forward,
  icon: 'share',
  isQuick: true,
  isOffered: () => true,
  run: ({ chat, message }) => forwardFrom(chat.id, [message.id]),
  forSelection: {
    label: MESSAGE_MENU.forward,
    icon: 'share',
    run: ({ view, chat, messages }) => {
      forwardFrom(
        chat.id,
        messages.map(({ id }) => id),
      );
      endSelection(view.state);
    },
  },
};

const forwardFrom = (chatId: string, messageIds: readonly string[]) =>
  emitAppEvent('chat-forward-message', { chatId, messageIds });
