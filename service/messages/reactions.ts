/*
 * Adds or takes back one user's reaction on a message, in a single call whose effect depends on
 * what the message already holds. The row is changed in place, then the chat hears of the edit and
 * the caller gets the message in their own view.
 */
import { refuseBlocked, requireMessage } from '../chats/access.ts';
import { announceEdit } from '../chats/announce.ts';
import { readReaction, toggleReaction } from './toggle-reaction.ts';
import { badRequest, forbidden } from '../http/api-error.ts';
import { readText } from '../http/read.ts';
import type { Service } from '../service.ts';
import { pushReaction } from '../notifications/message-pushes.ts';
import { messageFor } from './message-view.ts';

/** Reactions on messages. */
export function registerReactions(service: Service): void {
  service.route('POST /messages/:messageId/reactions', ({ user, params, body }) => {
    const { message, chat, member } = requireMessage(service, user, params.messageId);
    if (!member) throw forbidden('Сначала вступите в этот чат');
    const reaction = readReaction(readText(body.reaction, 100));
    if (!reaction) throw badRequest('Такой реакции нет');
    // Read before the toggle, which changes the same row and would flip the answer. Taking a
    // reaction back skips the block check and sends no push.
    const isAdded = !message.reactions[reaction]?.includes(user.id);
    if (isAdded) refuseBlocked(service, user, chat, message.parentMessageId !== undefined);
    toggleReaction(message, user.id, reaction);
    announceEdit(service, message);
    if (isAdded) pushReaction(service, message, user, reaction);
    return { message: messageFor(service, user, message) };
  });
}
