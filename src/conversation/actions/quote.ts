/*
 * Starts a reply that carries the marked part of the text, wherever a reply is allowed and
 * something is marked.
 */
import { MESSAGE_MENU } from '../../core/menu-labels';
import { startReply } from '../view/conversation-state';
import type { MessageAction } from './message-action';
import { reply } from './reply';

export const quote: MessageAction = {
  label: MESSAGE_MENU.quote,
  icon: 'doc',
  isOffered: (context) => context.markedText !== '' && reply.isOffered(context),
  run: ({ view, message, markedText }) => startReply(view.state, message, markedText),
};
