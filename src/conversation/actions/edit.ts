import { MESSAGE_MENU } from '../../core/menu-labels';
import { canEditMessage } from '../../message/can-edit-message';
import { startEdit } from '../view/conversation-state';
import type { MessageAction } from './message-action';
import { reply } from './reply';

export const edit: MessageAction = {
  label: MESSAGE_MENU.edit,
  icon: 'edit',
  isQuick: true,
  isOffered: (context) => canEditMessage(context.message, context.chat) && reply.isOffered(context),
  run: ({ view, message }) => startEdit(view.state, message),
};
