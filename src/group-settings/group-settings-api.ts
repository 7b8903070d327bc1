/** Requests that only the settings of a group or channel make. */

import { orRefuse } from '../ui/layers/refusals';
import { readChat, upToDate } from '../core/api/chats-api';
import { chatPath } from '../core/api/paths';
import { socketApiRequest } from '../core/api/socket-request';
import { moment } from '../core/moment';
import type { Chat } from '../core/records/chat';
import { type ChatMember, readChatMembers } from '../core/records/chat-members';
import { chatChanges } from '../core/stores/chat-store';
import { asRecord, firstOf, toNumber } from '../core/text/values';

/** The members, which only the full record of a chat contains, and the chat itself. */
export interface ChatAdminDetails {
  members: ChatMember[];
  /** Missing until the members are loaded. */
  memberCount?: number;
  chat?: Chat | null;
}

/**
 * Reads the members and the chat from the same reply, so one request serves both.
 */
export async function loadChatAdminDetails(chatId: string): Promise<ChatAdminDetails> {
  // Taken before the request, so that `chatChanges.since` below covers the whole time the reply
  // was on its way.
  const askedAt = moment();
  const reply = asRecord(await socketApiRequest({ path: chatPath(chatId) }));
  // The reply is either the chat record itself or an object with the record under `chat`.
  const record = reply.chat ? asRecord(reply.chat) : reply;
  const members = readChatMembers(record.members ?? record.participants);
  const chat = readChat(record);
  // The service's own count wins over the length of the list: a count of 1200 with 50 members
  // listed gives 1200, and no count gives 50. An unreadable chat is passed on as it is, without
  // merging changes.
  return {
    members,
    memberCount: toNumber(firstOf(record, 'memberCount', 'member_count') ?? members.length),
    chat: chat && chatChanges.since(chatId, askedAt, chat),
  };
}

export interface ChatInfo {
  title: string;
  login: string;
  description: string;
}

/** Changes the given fields. Resolves with the stored chat. An empty login keeps the current one. */
export async function updateChatInfo(chatId: string, info: Partial<ChatInfo>): Promise<Chat | null> {
  const { title, login, description } = info;
  // A blank login turns into `undefined`, but a blank description stays an empty string, so a
  // description can be cleared. For example, a login and a description of two spaces become
  // `undefined` and `''`.
  const body = { title: title?.trim(), login: login?.trim() || undefined, description: description?.trim() };
  const saving = socketApiRequest({ method: 'PATCH', path: chatPath(chatId), body });
  // `upToDate` receives the pending promise, not the finished chat, so it is already involved
  // while the request runs.
  return upToDate(orRefuse('Не удалось сохранить', saving).then(readChat));
}

export async function allowComments(channelId: string, enabled: boolean): Promise<void> {
  const path = `/channels/${encodeURIComponent(channelId)}/comments`;
  const saving = socketApiRequest({ method: 'PATCH', path, body: { enabled }, fallbackOnSocketFailure: true });
  await orRefuse('Не удалось изменить настройку комментариев', saving);
}

type MemberRef = Pick<ChatMember, 'id' | 'type'>;
export type MemberRole = 'admin' | 'member';

export async function addToChat(chatId: string, { id, type }: MemberRef): Promise<void> {
  // A bot is sent as an object with its type, anybody else as a bare number. The id "7" becomes
  // `[7]` for a user and `[{ id: 7, type: 'bot' }]` for a bot.
  const body = { memberIds: [type === 'bot' ? { id: Number(id), type } : Number(id)] };
  const adding = socketApiRequest({ method: 'POST', path: chatPath(chatId, 'members'), body });
  await orRefuse('Не удалось добавить участника', adding);
}

/**
 * The body is an empty object unless the member is a bot.
 */
export async function removeFromChat(chatId: string, member: MemberRef): Promise<void> {
  const removing = socketApiRequest({ method: 'DELETE', path: memberPath(chatId, member), body: typeOf(member) });
  await orRefuse('Не удалось удалить участника', removing);
}

export async function changeRole(chatId: string, member: MemberRef, role: MemberRole): Promise<void> {
  // Making a bot an admin sends `{ role: 'admin', memberType: 'bot' }`; for a user, the role
  // stands alone.
  const body = { role, ...typeOf(member) };
  const changing = socketApiRequest({ method: 'PATCH', path: memberPath(chatId, member), body });
  await orRefuse('Не удалось изменить роль', changing);
}

/**
 * The path contains the id but not the type, so requests that use it add `typeOf` to the body to
 * tell a bot from a user.
 */
const memberPath = (chatId: string, { id }: MemberRef) => chatPath(chatId, 'members', id);
const typeOf = ({ type }: MemberRef) => (type === 'bot' ? { memberType: 'bot' } : {});
