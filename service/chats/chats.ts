/*
 * Registers the routes that list, read, change, empty and delete chats. A PATCH goes one of two
 * ways: personal marks change the caller's member row and are announced to the caller alone, while
 * everything else goes through changeForAll and is announced to all. Deleting and clearing first
 * collect what they still need, then change the state, tell the clients, and remove media files
 * last if the request asks for it.
 */
import { isBetweenTwo, isManager, requireManager, requireMember, requireReadable } from './access.ts';
import { announceChat, peopleIn } from './announce.ts';
import { clearMediaOf, wantsFilesGone } from '../messages/clear-media.ts';
import { claimHandle } from '../people/claim-handle.ts';
import { forbidden } from '../http/api-error.ts';
import { readText, readWritten, requireText } from '../http/read.ts';
import type { Call, Service } from '../service.ts';
import type { ChatRow } from '../state/records.ts';
import { chatFor } from './chat-view.ts';

const MAX_TITLE = 200;
const MAX_DESCRIPTION = 4096;
/**
 * The longest lifetime is 366 days, or 31,622,400 seconds.
 */
const MAX_SELF_DESTRUCT_S = 366 * 24 * 3600;

/** The chat list, and reading, changing and deleting a chat. */
export function registerChats(service: Service): void {
  const { chats } = service;
  // Comments are kept apart from the history, so each message is followed by its own comments.
  // Without them, their media would be missed when files are cleared.
  const everythingIn = (chat: ChatRow) =>
    chats.history(chat.id).flatMap((message) => [message, ...chats.comments(message.id)]);

  service.route('GET /chats', ({ user }) => ({
    chats: chats
      .membershipsOf(user.id)
      .filter((member) => !member.hidden)
      .flatMap((member) => chats.chat(member.chatId) ?? [])
      .map((chat) => chatFor(service, user, chat)),
  }));

  service.route('GET /chats/:chatId', ({ user, params }) => ({
    chat: chatFor(service, user, requireReadable(service, user, params.chatId), { allMembers: true }),
  }));

  service.route('PATCH /chats/:chatId', (call) => {
    const { user, params, body } = call;
    const { chat, member } = requireMember(service, user, params.chatId);
    // A personal mark wins over the shared fields: a body with both pinned and title changes only
    // the pin.
    if (body.markUnread === true || typeof body.pinned === 'boolean') {
      if (body.markUnread === true) member.markedUnread = true;
      if (body.pinned === true) member.pinnedAt = new Date().toISOString();
      if (body.pinned === false) delete member.pinnedAt;
      announceChat(service, chat, { userIds: [user.id] });
    } else {
      changeForAll(service, chat, call);
      announceChat(service, chat);
    }
    return { chat: chatFor(service, user, chat, { allMembers: true }) };
  });

  service.route('DELETE /chats/:chatId', async (call) => {
    const { user, params } = call;
    const { chat, member } = requireMember(service, user, params.chatId);
    const shared = chat.type === 'group' || chat.type === 'channel';
    // In other types of chat any member may delete the chat, and it disappears for everyone in it.
    if (shared && member.role !== 'owner') throw forbidden('Удалить чат может только владелец');
    // The people and the messages must be collected before removeChat, because both are looked up
    // through the chat.
    const people = peopleIn(service, chat.id);
    const gone = everythingIn(chat);
    chats.removeChat(chat.id);
    service.hub.emitEach(people, 'chat:delete', () => ({ chatId: chat.id }));
    if (wantsFilesGone(call)) await clearMediaOf(service, gone);
    return {};
  });

  service.route('DELETE /chats/:chatId/messages', async (call) => {
    const { user, params } = call;
    const { chat, member } = requireMember(service, user, params.chatId);
    // A channel can be cleared only by its owner and a group only by its managers. In the
    // remaining types every member may do it.
    const allowed = chat.type === 'channel' ? member.role === 'owner' : chat.type !== 'group' || isManager(member);
    if (!allowed) throw forbidden('Очистить историю этого чата вы не можете');
    const gone = everythingIn(chat);
    chats.clear(chat.id);
    // Clearing keeps the members, so here they can be read after the change.
    service.hub.emitEach(peopleIn(service, chat.id), 'chat:clear', () => ({ chatId: chat.id }));
    if (wantsFilesGone(call)) await clearMediaOf(service, gone);
    return {};
  });
}

/** Changes the title, the description, the handle, the visibility and the lifetime of messages. */
function changeForAll(service: Service, chat: ChatRow, { user, body }: Call): void {
  // The lifetime is handled alone. If it is present, the other fields of the request are ignored.
  if (body.selfDestructSeconds !== undefined) {
    // In a chat of two, either person may set the lifetime. Elsewhere it takes a manager.
    if (!isBetweenTwo(chat)) requireManager(service, user, chat.id);
    const seconds = Math.floor(Number(body.selfDestructSeconds));
    // Text that is not a number becomes NaN, which fails the comparison and gives 0, as negative
    // values do. An input of 90.7 is stored as 90.
    chat.selfDestructSeconds = seconds > 0 ? Math.min(seconds, MAX_SELF_DESTRUCT_S) : 0;
    return;
  }
  if (chat.type !== 'group' && chat.type !== 'channel') throw forbidden('Этот чат так не изменить');
  requireManager(service, user, chat.id);
  const login = readText(body.login);
  // All values are checked while this object is built, and the row changes only afterwards, so a
  // bad title or description leaves the chat as it was. The handle is claimed after those two
  // checks. An empty handle is ignored, and a new one does not change the visibility here.
  const changes: Partial<ChatRow> = {
    ...(body.title !== undefined && { title: requireText(body.title, 'Введите название', MAX_TITLE) }),
    ...(body.description !== undefined && {
      description: readWritten(body.description, 'Описание', MAX_DESCRIPTION).trim(),
    }),
    ...(login && { login: claimHandle(service, login, { kind: 'chat', id: chat.id }) }),
    ...((body.visibility === 'public' || body.visibility === 'private') && { visibility: body.visibility }),
  };
  Object.assign(chat, changes);
}
