/*
 * Offers the menu entry that toggles a message in the view's selection, except for messages marked
 * as local only.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { toggleSelected } from '../view/conversation-state';
import type { MessageAction } from './message-action';

export const select: MessageAction = {
  label: MESSAGE_MENU.select,
  icon: 'check-sq',
  isAdvanced: true,
  isOffered: ({ message }) => !message.localOnly,
  run: ({ view, message }) => toggleSelected(view.state, message.id),
};
