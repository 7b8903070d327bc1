/*
 * Registers the POST routes that open chats and replies to each with the caller's own view of the
 * chat, all members included. Private chats are handed to openPrivateChat, while saved and secret
 * chats are looked up first and created only if none is found. New secret chats, groups and
 * channels follow a fixed order: createChat stores the row and members, beginWith stores the first
 * message, and announceChat then sends views that already contain that message.
 */
import { mayInvite } from './access.ts';
import { announceChat } from './announce.ts';
import { isBlockedBetween } from '../people/blocks.ts';
import { createChat, findChatBetween, type NewMember } from './create-chat.ts';
import { claimHandle } from '../people/claim-handle.ts';
import { admits } from '../people/privacy.ts';
import { storeMessage } from '../messages/store-message.ts';
import { openPrivateChat } from './private-chat.ts';
import { forbidden, notFound } from '../http/api-error.ts';
import { readIds, readText, readWritten, requireId, requireText } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { ChatRow, UserRow } from '../state/records.ts';
import { chatFor } from './chat-view.ts';

const MAX_TITLE = 200;
const MAX_DESCRIPTION = 4096;

/** Creates private, secret and saved chats, groups and channels. */
export function registerChatCreation(service: Service): void {
  const reply = (user: UserRow, chat: ChatRow) => ({ chat: chatFor(service, user, chat, { allMembers: true }) });

  // Gives the same not-found error for an unknown id and for the caller's own id, so the routes
  // below can rely on two different existing users.
  const requirePeer = (user: UserRow, userId: unknown): UserRow => {
    const peer = service.users.get(requireId(userId, 'Такого человека нет'));
    if (!peer || peer.id === user.id) throw notFound('Такого человека нет');
    return peer;
  };

  service.route('POST /chats/private', ({ user, body }) => {
    const peer = requirePeer(user, body.userId);
    return reply(user, openPrivateChat(service, user.id, peer.id));
  });

  service.route('POST /chats/saved', ({ user }) => {
    // The caller's own memberships are searched, so a repeated request returns the same saved chat
    // instead of making a second one.
    const existing = service.chats
      .membershipsOf(user.id)
      .map((member) => service.chats.chat(member.chatId))
      .find((chat) => chat?.type === 'saved');
    return reply(
      user,
      existing ?? createChat(service, { type: 'saved', members: [{ userId: user.id, role: 'owner' }] }),
    );
  });

  service.route('POST /secret-chats', ({ user, body }) => {
    const peer = requirePeer(user, body.userId);
    // This check comes before the lookup, so a block or a privacy setting also stops the caller
    // from reopening a secret chat that already exists.
    if (isBlockedBetween(service, user.id, peer.id) || !admits(service, peer, 'writeMessages', user)) {
      throw forbidden('Этот человек ограничил, кто может ему писать');
    }
    const members = [{ userId: user.id }, { userId: peer.id }];
    // The right side of ?? runs only when no chat is found, so the creation message is not stored
    // again for an existing chat.
    const chat =
      findChatBetween(service, 'secret', user.id, peer.id) ??
      beginWith(service, createChat(service, { type: 'secret', members }), 'Секретный чат создан');
    announceChat(service, chat);
    return reply(user, chat);
  });

  service.route('POST /chats/group', ({ user, body }) => {
    const title = requireText(body.title, 'Введите название группы', MAX_TITLE);
    // People whom the caller may not invite are dropped without an error, and the group is created
    // with the rest.
    const invited = readIds(body.memberIds).filter((id) => mayInvite(service, user, service.users.get(id)));
    // The owner must come first. addMember leaves an existing member as it is, so if the caller's
    // id were repeated among the invited, the owner role would stay.
    const members: NewMember[] = [{ userId: user.id, role: 'owner' }, ...invited.map((userId) => ({ userId }))];
    // The arguments are evaluated before createChat runs, so an error thrown while claiming the
    // handle leaves no half-made group behind.
    const chat = createChat(service, { type: 'group', title, ...addressOf(service, body.login), members });
    beginWith(service, chat, 'Группа создана');
    announceChat(service, chat);
    return reply(user, chat);
  });

  service.route('POST /chats/channel', ({ user, body }) => {
    // The title, description and handle are read while the argument is built, in that order. A bad
    // title therefore fails before a handle is claimed or a chat is stored.
    const chat = createChat(service, {
      type: 'channel',
      title: requireText(body.title, 'Введите название канала', MAX_TITLE),
      description: readWritten(body.description, 'Описание', MAX_DESCRIPTION).trim(),
      ...addressOf(service, body.login),
      commentsEnabled: true,
      members: [{ userId: user.id, role: 'owner' }],
    });
    beginWith(service, chat, 'Канал создан');
    announceChat(service, chat);
    return reply(user, chat);
  });
}

/** Adds a first message, so that the new chat appears at the top of the list. Its text is not important. */
function beginWith(service: Service, chat: ChatRow, body: string): ChatRow {
  // The clientId is derived from the chat id, so chat 12 gets "system:created-12" and two chats
  // cannot share one.
  const { id } = storeMessage(service, { chatId: chat.id, clientId: `system:created-${chat.id}`, system: true, body });
  // The members were added while the history was empty, so their lastReadId is 0. Moving it to the
  // first message keeps the system message from waiting as unread.
  for (const member of service.chats.membersOf(chat.id)) member.lastReadId = id;
  return chat;
}

/** A chat with a handle is public, because the handle is for finding it. */
function addressOf(service: Service, login: unknown): Pick<ChatRow, 'login' | 'visibility'> {
  const wanted = readText(login);
  return wanted ? { login: claimHandle(service, wanted), visibility: 'public' } : { visibility: 'private' };
}
