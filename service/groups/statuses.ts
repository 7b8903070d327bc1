/*
 * Registers the routes that list, create and delete a group's statuses and that set or clear one
 * on a message. A status is one row for the whole group, while a message keeps in its own `marks`,
 * under the status id, who has set it and since when. Deleting a status therefore has to clean
 * both places. Creating and deleting pass through `requireManager`, listing through
 * `requireMember`.
 */
import { requireManager, requireMember, requireMessage } from '../chats/access.ts';
import { announceEdit, peopleIn } from '../chats/announce.ts';
import { readLabel } from './labels.ts';
import { type MarkRow, marks, marksOf } from './marks.ts';
import { ApiError, forbidden, notFound } from '../http/api-error.ts';
import { readId } from '../http/read.ts';
import type { Service } from '../service.ts';

const MAX_STATUSES = 50;

/** The statuses that a group can give to its messages: "В работе", "Готово". */
export function registerStatuses(service: Service): void {
  const view = ({ id, title, color, createdAt }: MarkRow) => ({ id, title, color, createdAt });

  service.route('GET /chats/:chatId/statuses', ({ user, params }) => {
    const { chat } = requireMember(service, user, params.chatId);
    return { statuses: marksOf(service, chat.id).map(view) };
  });

  service.route('POST /chats/:chatId/statuses', ({ user, params, body }) => {
    const { chat } = requireManager(service, user, params.chatId);
    if (chat.type !== 'group') throw forbidden('Статусы сообщений есть только в группах');
    const label = readLabel(body);
    const present = marksOf(service, chat.id);
    if (present.length >= MAX_STATUSES) throw new ApiError(409, 'В группе уже слишком много статусов');
    // Titles are compared within this group, so another group may use the same one.
    if (present.some((mark) => mark.title === label.title)) throw new ApiError(409, 'Такой статус уже есть');
    const status = {
      ...label,
      id: service.state.nextId('mark'),
      chatId: chat.id,
      createdAt: new Date().toISOString(),
    };
    marks(service).set(status.id, status);
    return { status: view(status) };
  });

  service.route('DELETE /chats/:chatId/statuses/:statusId', ({ user, params }) => {
    const { chat } = requireManager(service, user, params.chatId);
    const statusId = readId(params.statusId) ?? 0;
    // An unreadable id has become 0, which `readId` never returns. A missing row and a status of
    // another group get the same 404.
    if (marks(service).get(statusId)?.chatId !== chat.id) throw notFound('Статус не найден');
    marks(service).delete(statusId);
    // Without this, messages would keep entries for a status that no longer has a row.
    for (const message of service.chats.history(chat.id)) delete message.marks[statusId];
    service.hub.emitEach(peopleIn(service, chat.id), 'message-status-removed', () => ({ chatId: chat.id, statusId }));
    return {};
  });

  service.route('POST /messages/:messageId/statuses/:statusId', ({ user, params, body }) => {
    const { message, chat, member } = requireMessage(service, user, params.messageId);
    const mark = marks(service).get(readId(params.statusId) ?? 0);
    if (!member) throw forbidden('Сначала вступите в эту группу');
    if (mark?.chatId !== chat.id) throw notFound('Статус не найден');
    // The first user's time stays as long as someone holds the status. Taking the user out before
    // adding them prevents duplicates: with [3, 7], user 7 gives [3, 7] again. When the last one
    // goes, the entry is deleted, and the next user starts a new time.
    const { userIds, createdAt } = message.marks[mark.id] ?? { userIds: [], createdAt: new Date().toISOString() };
    const others = userIds.filter((id) => id !== user.id);
    const present = body.active === true ? [...others, user.id] : others;
    if (present.length) message.marks[mark.id] = { userIds: present, createdAt };
    else delete message.marks[mark.id];
    announceEdit(service, message);
    return {};
  });
}
