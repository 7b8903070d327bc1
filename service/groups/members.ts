/*
 * Adds members to groups and channels, changes their roles and removes them. Each route first
 * checks the caller's membership and the type of chat, then changes the rows, and announces the
 * chat last, so the announcement follows the change. A member is found by id and type together,
 * because bots and users are both members.
 */
import { isManager, mayInvite, type Membership, requireManager, requireMember } from '../chats/access.ts';
import { announceChat } from '../chats/announce.ts';
import { bots } from '../bots/bot-rows.ts';
import { addMember } from '../chats/create-chat.ts';
import { rememberDeparture } from './departures.ts';
import { showAllTopics } from './topic-rows.ts';
import { badRequest, forbidden, notFound } from '../http/api-error.ts';
import { isRecord, readId } from '../http/read.ts';
import type { Call, Service } from '../service.ts';
import type { MemberRow, MemberType, UserRow } from '../state/records.ts';

/** The members of a group or channel, and their roles. */
export function registerMembers(service: Service): void {
  service.route('POST /chats/:chatId/members', ({ user, params, body }) => {
    const { chat } = requireShared(requireManager(service, user, params.chatId));
    const entries = Array.isArray(body.memberIds) ? body.memberIds : [];
    // Each entry is checked before the first one is added, so a single bad entry means that nobody
    // is added.
    const added = entries.map((entry) => requireInvited(service, user, entry));
    if (!added.length) throw badRequest('Выберите, кого добавить');
    for (const member of added) addMember(service, chat, member);
    announceChat(service, chat);
    return {};
  });

  service.route('PATCH /chats/:chatId/members/:memberId', (call) => {
    const { chat, member } = requireShared(requireMember(service, call.user, call.params.chatId));
    // Admins are refused as well: only the owner hands out roles.
    if (member.role !== 'owner') throw forbidden('Назначать администраторов может только владелец');
    const target = requireTarget(service, call);
    if (target.role === 'owner') throw forbidden('Роль владельца изменить нельзя');
    // A role other than "admin" becomes "member", so this route cannot create a second owner.
    target.role = call.body.role === 'admin' ? 'admin' : 'member';
    // Only admins reach the switches of the topics.
    if (target.role === 'member' && target.type === 'user') showAllTopics(service, target);
    announceChat(service, chat);
    return {};
  });

  service.route('DELETE /chats/:chatId/members/:memberId', (call) => {
    // Asks only for membership, not for a manager, because ordinary members use this route to
    // leave.
    const { chat, member } = requireShared(requireMember(service, call.user, call.params.chatId));
    const target = requireTarget(service, call);
    // Applies to whoever asks, including the owner.
    if (target.role === 'owner') throw forbidden('Владелец не может покинуть свой чат, только удалить его');
    // Compares the rows themselves: if both lookups gave the same object, the caller is leaving
    // and needs no special role. This relies on the chats returning the stored row and not a copy.
    if (target !== member && !isManager(member)) throw forbidden('Удалять участников могут только администраторы');
    service.chats.removeMember(target);
    // The row is still at hand after the removal and supplies joinedAt. Only channels need this,
    // since only they have statistics.
    if (chat.type === 'channel' && target.type === 'user') rememberDeparture(service, target);
    if (target.type === 'user') {
      // An admin can come back as a member.
      showAllTopics(service, target);
      // Sent to the removed user directly. A removed bot gets no such event.
      service.hub.emit(target.userId, 'chat:delete', { chatId: chat.id });
    }
    announceChat(service, chat);
    return {};
  });
}

/**
 * Returns what it was given, so it can be wrapped around either of the membership checks.
 */
function requireShared(membership: Membership): Membership {
  const { type } = membership.chat;
  if (type !== 'group' && type !== 'channel') throw forbidden('Участников меняют только в группах и каналах');
  return membership;
}

/** Reads the id of a user, or {id, type: "bot"}. */
function requireInvited(service: Service, user: UserRow, entry: unknown): { userId: number; type: MemberType } {
  if (isRecord(entry) && entry.type === 'bot') {
    const bot = bots(service).get(readId(entry.id) ?? 0);
    // A disabled bot is reported as if it did not exist. A private bot can be added only by its
    // owner.
    if (!bot?.enabled) throw notFound('Бот не найден');
    if (bot.visibility === 'private' && bot.ownerId !== user.id)
      throw forbidden('Этого бота может добавить его владелец');
    return { userId: bot.id, type: 'bot' };
  }
  // Accepts a bare id or a record: 7 and {id: 7} mean the same user.
  const person = service.users.get(readId(isRecord(entry) ? entry.id : entry) ?? 0);
  if (!person) throw notFound('Такого человека нет');
  if (!mayInvite(service, user, person)) throw forbidden(`${person.username} не разрешает добавлять себя в чаты`);
  return { userId: person.id, type: 'user' };
}

function requireTarget(service: Service, { params, body }: Call): MemberRow {
  // Without a memberType of "bot" in the body, the id is taken as that of a user.
  const type = body.memberType === 'bot' ? 'bot' : 'user';
  const target = service.chats.member(readId(params.chatId) ?? 0, readId(params.memberId), type);
  if (!target) throw notFound('Участник не найден');
  return target;
}
