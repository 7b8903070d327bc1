/*
 * Deletes a single message from its menu, or asks about a whole selection. Foreign comments are
 * ruled out in the menu and left out of the count for the selection.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { isDirectChat } from '../../core/records/chat-rights';
import { isSwitchOn } from '../../core/stores/switches';
import { deleteScopeFor, isForeignComment } from '../../message/delete-rights';
import { runLate } from '../../ui/layers/late';
import { askAbout, openOverlay } from '../view/conversation-state';
import type { MessageAction, SelectionContext } from './message-action';

export const deleteAction: MessageAction = {
  label: MESSAGE_MENU.delete,
  icon: 'trash',
  isDanger: true,
  isOffered: ({ message, chat, isThreadOpen }) => {
    // These two cases refuse before anything else is asked, even for an own message.
    if (message.localOnly || isForeignComment(message, chat)) return false;
    // Any one reason suffices. An unknown membership counts as being a member, since only an
    // explicit false fails the test.
    return message.from === 'me' || isDirectChat(chat) || chat.isMember !== false || isThreadOpen;
  },
  run: ({ view, chat, message }) => {
    // With the switch on, this opens the question and stops, so nothing is deleted by the press
    // itself. A selection is asked about whatever the switch says.
    if (isSwitchOn('confirmBeforeDelete')) {
      askAbout(view.state, { about: 'deletion', message });
      return;
    }
    void runLate(loadDeletion, (deletion) =>
      deletion.deleteConversationMessage(chat.id, message, deleteScopeFor(message, chat)),
    );
  },
  forSelection: {
    label: (context) => `Удалить (${countDeletable(context)})`,
    icon: 'trash',
    isDanger: true,
    isEnabled: (context) => countDeletable(context) > 0,
    run: ({ view, messages }) =>
      openOverlay(view.state, { kind: 'question', question: { about: 'selection', messages } }),
  },
};

const loadDeletion = () => import('../../message/delete-messages');

/**
 * With five messages selected, two of them foreign comments, the button reads «Удалить (3)»; at
 * zero it is disabled.
 */
const countDeletable = ({ chat, messages }: SelectionContext): number =>
  messages.filter((message) => !isForeignComment(message, chat)).length;
