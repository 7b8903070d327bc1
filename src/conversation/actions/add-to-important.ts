/*
 * Marks a stored message as important, in chats other than groups and channels.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { runLate } from '../../ui/layers/late';
import { askAbout } from '../view/conversation-state';
import { isStored, type MessageAction } from './message-action';

export const addToImportant: MessageAction = {
  label: MESSAGE_MENU.markImportant,
  icon: 'star',
  isAdvanced: true,
  isOffered: ({ chat, message }) => chat.kind !== 'group' && chat.kind !== 'channel' && isStored(message),
  // In a direct chat this only opens a question. Elsewhere, as with a bot, the message is marked
  // at once for 'me', and the code for that is loaded at this moment.
  run: ({ view, chat, message }) => {
    if (chat.kind === 'dm') askAbout(view.state, { about: 'important', messageId: message.id });
    else void runLate(loadMarks, (marks) => marks.markImportant(chat.id, message.id, 'me'));
  },
};

const loadMarks = () => import('./mark-messages');
