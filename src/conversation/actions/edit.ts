/*
 * Offers to edit a message and hands it to the composer through the conversation state.
 */
import { composerModeOf, isRecordingMode } from '../../composer/composer-modes';
import { MESSAGE_MENU } from '../../core/menu-labels';
import { canEditMessage } from '../../message/can-edit-message';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { startEdit } from '../view/conversation-state';
import type { MessageAction } from './message-action';
import { reply } from './reply';

export const edit: MessageAction = {
  label: MESSAGE_MENU.edit,
  icon: 'edit',
  isQuick: true,
  // Both conditions must hold, so whatever rules out a reply rules out editing as well.
  isOffered: (context) => canEditMessage(context.message, context.chat) && reply.isOffered(context),
  run: ({ view, message }) => {
    // It takes the place of the text.
    const isRecording = isRecordingMode(composerModeOf(view.chatId));
    // The mode is read at the press, not when the menu opened. During a recording the user gets a
    // notice and no edit begins.
    if (isRecording) showInAppToast({ body: 'Сначала завершите запись' });
    else startEdit(view.state, message);
  },
};
