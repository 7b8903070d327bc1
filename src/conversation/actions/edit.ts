import { MESSAGE_MENU } from '../../core/menu-labels';
import { canEditMessage } from '../../message/can-edit-message';
import { startEdit } from '../view/conversation-state';
import type { MessageAction } from './message-action';

export const edit: MessageAction = {
  label: MESSAGE_MENU.edit,
  icon: 'edit',
  isQuick: true,
  isOffered: ({ message, chat }) => canEditMessage(message, chat),
  run: ({ view, message }) => startEdit(view.state, message),
};
