/*
 * Adds the call that toggles a user's reaction on a message. Checks run from access to membership
 * to the reaction itself, and nothing changes until all have passed.
 */
import { requireMessage } from '../domain/access.ts';
import { announceEdit } from '../domain/announce.ts';
import { readReaction, toggleReaction } from '../domain/reactions.ts';
import { badRequest, forbidden } from '../http/api-error.ts';
import { readText } from '../http/read.ts';
import type { Service } from '../service.ts';
import { messageFor } from '../views/message-view.ts';

/** Reactions on messages. */
export function registerReactions(service: Service): void {
  service.route('POST /messages/:messageId/reactions', ({ user, params, body }) => {
    const { message, member } = requireMessage(service, user, params.messageId);
    // Finding the message is not enough: someone who can reach it without being a member may not
    // react.
    if (!member) throw forbidden('Сначала вступите в этот чат');
    const reaction = readReaction(readText(body.reaction, 100));
    if (!reaction) throw badRequest('Такой реакции нет');
    toggleReaction(message, user.id, reaction);
    // Comes after the toggle, so that the announcement and the answer both show the new reactions.
    announceEdit(service, message);
    return { message: messageFor(service, user, message) };
  });
}
