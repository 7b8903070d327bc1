/*
 * Holds the two delete routes and a timer for messages with a deadline; all three end in
 * deleteMessage. The routes share one function that finds the message, checks what the user may do
 * and deletes it, so single and bulk deletion follow the same rules. It throws an ApiError on
 * refusal, which the bulk route counts or lists instead of stopping.
 */
import { isBetweenTwo, isManager, requireMessage } from '../chats/access.ts';
import { clearMediaOf, wantsFilesGone } from './clear-media.ts';
import { deleteMessage } from './delete-message.ts';
import { every } from '../every.ts';
import { ApiError, forbidden, notFound } from '../http/api-error.ts';
import { readIds } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

const CHECK_MS = 250;

/** Deletes messages for everybody or for one user, on request or when they expire. */
export function registerMessageDeletion(service: Service): void {
  const remove = (user: UserRow, messageId: unknown, scope: unknown) => {
    const { message, chat, member } = requireMessage(service, user, messageId);
    // Comments can be written without joining the channel.
    const isOwnComment = message.parentMessageId !== undefined && message.senderId === user.id;
    if (!member && !isOwnComment) throw forbidden();
    // Needs no authorship, and reports no files to clear, since the message stays for the others.
    if (scope === 'me') return { deletion: deleteMessage(service, message, user), gone: [] };
    if (message.senderId !== user.id && !isBetweenTwo(chat) && !isManager(member)) {
      throw forbidden('Удалить чужое сообщение для всех вы не можете');
    }
    // The comments are listed before the post is removed, so that their files can go too.
    const gone = [message, ...service.chats.comments(message.id)];
    return { deletion: deleteMessage(service, message), gone };
  };

  service.route('DELETE /messages/:messageId', async (call) => {
    const { user, params, query, body } = call;
    const { deletion, gone } = remove(user, params.messageId, query.scope ?? body.scope);
    if (wantsFilesGone(call)) await clearMediaOf(service, gone);
    return { message: deletion };
  });

  service.route('POST /messages/delete-bulk', ({ user, body }) => {
    const failed: { messageId: number }[] = [];
    let missing = 0;
    // Starts with the oldest, so that only the last deletion changes the chat list.
    const messageIds = readIds(body.messageIds).sort((a, b) => a - b);
    for (const messageId of messageIds) {
      try {
        remove(user, messageId, body.scope);
      } catch (error) {
        // Only refusals are collected; an unexpected error still ends the request.
        if (!(error instanceof ApiError)) throw error;
        if (error.status === 404) missing += 1;
        else failed.push({ messageId });
      }
    }
    // Reported only if not one message was found. A mix of missing and deleted ones counts as
    // success.
    if (missing === messageIds.length) throw notFound('Сообщения не найдены');
    return { failed };
  });

  every(service, CHECK_MS, () => {
    const now = new Date().toISOString();
    for (const message of service.chats.withDeadline()) {
      // Comparing as text works because ISO times in UTC sort by time.
      if (!message.expiresAt || message.expiresAt > now) continue;
      deleteMessage(service, message);
      // Not awaited, so slow file work does not hold up the other messages.
      void clearMediaOf(service, [message]);
      service.state.changed();
    }
  });
}
