/*
 * Pins messages and marks them as important, for a whole chat or for the caller alone. Shared pins
 * live on the chat row, personal ones on the member row, which also remembers in `droppedPins` the
 * shared pins this member has dismissed. Each change is written to the rows first and announced
 * afterwards, to the caller alone when it is personal.
 */
import { isBetweenTwo, isManager, isVisible, refuseBlocked, requireMember, requireMessage } from '../chats/access.ts';
import { announceChat, announceEdit } from '../chats/announce.ts';
import { forbidden, notFound } from '../http/api-error.ts';
import { requireId } from '../http/read.ts';
import type { Service } from '../service.ts';
import { chatFor, pinIdsFor } from '../chats/chat-view.ts';
import { messageFor } from './message-view.ts';

/** Pinned and important messages, for everybody or for one user. */
export function registerPins(service: Service): void {
  service.route('POST /chats/:chatId/pins/:messageId', ({ user, params, body }) => {
    const { chat, member } = requireMember(service, user, params.chatId);
    const messageId = requireId(params.messageId);
    // A missing value means pinning; just an explicit `false` unpins.
    const pinned = body.pinned !== false;
    const message = service.chats.message(messageId);
    // Unpinning skips this check, so the id of a message that no longer exists can still be
    // removed.
    if (pinned && (message?.chatId !== chat.id || message.scheduledAt)) throw notFound('Сообщение не найдено');
    const forAll = body.scope !== 'me' && chat.type !== 'saved';
    if (forAll && !isBetweenTwo(chat) && !isManager(member)) {
      throw forbidden('Закреплять для всех могут только владелец и администраторы');
    }
    if (forAll && pinned) refuseBlocked(service, user, chat);
    const without = (ids: number[] = []) => ids.filter((id) => id !== messageId);
    const holder = forAll ? chat : member;
    const before = !forAll && pinned ? pinIdsFor(chat, member) : holder.pins;
    // Removing the id first prevents duplicates and moves a repeated pin to the end: pinning 7 in
    // [3, 7, 9] gives [3, 9, 7].
    holder.pins = [...without(before), ...(pinned ? [messageId] : [])];
    for (const one of forAll ? service.chats.membersOf(chat.id) : [member]) {
      // Besides forgetting an earlier dismissal, this turns a missing list into an empty one,
      // which the push after the loop relies on.
      one.droppedPins = without(one.droppedPins);
      // A pin for everybody takes the place of the members' own ones, and they go with it.
      if (forAll) one.pins = without(one.pins);
    }
    // The shared pin stays for the others, so the dismissal is kept on the member. It must follow
    // the loop, which would otherwise remove the id again.
    if (!forAll && !pinned && chat.pins.includes(messageId)) member.droppedPins?.push(messageId);
    announceChat(service, chat, forAll ? {} : { userIds: [user.id] });
    return { chat: chatFor(service, user, chat, { allMembers: true }) };
  });

  service.route('POST /chats/:chatId/important/:messageId', ({ user, params, body }) => {
    const { message, chat, member } = requireMessage(service, user, params.messageId);
    if (!member) throw forbidden();
    const important = body.important !== false;
    // Removing a mark is always personal, even if the body asks for `all`.
    const forAll = important && body.scope === 'all';
    if (forAll && !isBetweenTwo(chat) && !isManager(member)) throw forbidden();
    if (forAll) refuseBlocked(service, user, chat);
    const now = new Date().toISOString();
    // A new mark for everybody also applies to users who have removed an earlier one.
    if (forAll) Object.assign(message, { importantForAll: now, importantFor: {} });
    else message.importantFor[user.id] = important ? now : '';
    announceEdit(service, message, forAll ? {} : { userIds: [user.id] });
    return {};
  });

  service.route('GET /chats/:chatId/important', ({ user, params }) => {
    const { chat } = requireMember(service, user, params.chatId);
    const visible = service.chats.history(chat.id).filter((message) => isVisible(message, user));
    // Views are built before filtering because `important` is read from the message as this user
    // sees it.
    const messages = visible.map((message) => messageFor(service, user, message));
    return { messages: messages.filter((message) => message.important) };
  });
}
