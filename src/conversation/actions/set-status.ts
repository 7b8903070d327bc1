/*
 * Opens the status overlay for a stored message of a group.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { openOverlay } from '../view/conversation-state';
import { isStored, type MessageAction } from './message-action';

export const setStatus: MessageAction = {
  label: MESSAGE_MENU.setStatus,
  icon: 'check',
  isAdvanced: true,
  // Only an explicit false hides the entry, so a group with an undefined isMember still offers it.
  isOffered: ({ message, chat }) => chat.kind === 'group' && chat.isMember !== false && isStored(message),
  run: ({ view, message }) => openOverlay(view.state, { kind: 'statuses', messageId: message.id }),
};
