/*
 * Copies the text of one message from its menu or of several from the selection, both through
 * `copyMessages`.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { isUnreadable } from '../../core/secret/cipher';
import { endSelection } from '../view/conversation-state';
import type { MessageAction } from './message-action';
import { copyMessages } from './message-copy';

export const copyText: MessageAction = {
  label: MESSAGE_MENU.copyText,
  icon: 'copy',
  isOffered: ({ text }) => text !== '',
  run: ({ chat, message }) => void copyMessages(chat, [message]),
  forSelection: {
    label: 'Копировать',
    icon: 'doc',
    // One readable message is enough. An empty selection disables the button too, since `every` is
    // true for an empty list.
    isEnabled: ({ messages }) => !messages.every(isUnreadable),
    run: ({ view, chat, messages }) => {
      void copyMessages(chat, messages);
      endSelection(view.state);
    },
  },
};
