/*
 * Opens the note overlay, filled with the message's text and its author's name.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { openOverlay } from '../view/conversation-state';
import type { MessageAction } from './message-action';

export const saveAsNote: MessageAction = {
  label: MESSAGE_MENU.saveAsNote,
  icon: 'note',
  isAdvanced: true,
  // Media without a caption and unreadable messages have empty text and are left out.
  isOffered: ({ text }) => text.trim() !== '',
  run: ({ view, message, text }) => {
    openOverlay(view.state, { kind: 'note', text, senderName: message.author ?? '' });
  },
};
