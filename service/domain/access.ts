import { forbidden, notFound } from '../http/api-error.ts';
import { requireId } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { ChatRow, MemberRow, MessageRow, UserRow } from '../state/records.ts';
import { isBlockedBetween } from './blocks.ts';
import { bots } from './bots.ts';
import { admits } from './privacy.ts';

export interface Membership {
  chat: ChatRow;
  member: MemberRow;
}

/** The caller's place in a chat. Who is not in it doesn't learn that it exists, unless it is public. */
export function requireMember(service: Service, user: UserRow, chatId: unknown): Membership {
  const chat = requireReadable(service, user, chatId);
  const member = service.chats.member(chat.id, user.id);
  if (!member) throw forbidden('Сначала вступите в этот чат');
  return { chat, member };
}

/** The same for what only owner and admins may do. */
export function requireManager(service: Service, user: UserRow, chatId: unknown): Membership {
  const membership = requireMember(service, user, chatId);
  if (!isManager(membership.member)) throw forbidden('Это могут только владелец и администраторы');
  return membership;
}

export const isManager = (member: MemberRow | undefined) => member?.role === 'owner' || member?.role === 'admin';

/** Chats that strangers may look into. */
export const isOpen = (chat: ChatRow) =>
  chat.visibility === 'public' && (chat.type === 'group' || chat.type === 'channel');

/** Chats of two equal people: both may do everything there. */
export const isBetweenTwo = (chat: ChatRow) => chat.type === 'private' || chat.type === 'secret';

export function requireReadable(service: Service, user: UserRow | null, chatId: unknown): ChatRow {
  const chat = service.chats.chat(requireId(chatId, 'Такого чата нет'));
  if (!chat || !(isOpen(chat) || service.chats.member(chat.id, user?.id))) throw notFound('Чат не найден');
  return chat;
}

/** A message that this person can see, with its chat. */
export function requireMessage(service: Service, user: UserRow, messageId: unknown) {
  const message = service.chats.message(requireId(messageId, 'Такого сообщения нет'));
  const chat = message && service.chats.chat(message.chatId);
  const member = message && service.chats.member(message.chatId, user.id);
  const readable = chat && (member || isOpen(chat));
  if (!message || !readable || !isVisible(message, user)) throw notFound('Сообщение не найдено');
  return { message, chat, member };
}

/** Neither deleted for this person nor still waiting for its time with somebody else. */
export function isVisible(message: MessageRow, user: UserRow | null): boolean {
  if (message.scheduledAt && message.senderId !== user?.id) return false;
  return !user || !message.deletedFor.includes(user.id);
}

/** Refuses whoever may not write here. `comment` is a word under a channel's post. */
export function requireWriting(service: Service, user: UserRow, { chat, member }: Membership, comment = false): void {
  if (chat.type === 'channel') {
    if (comment && !chat.commentsEnabled) throw forbidden('Комментарии в этом канале выключены');
    if (!comment && !isManager(member)) throw forbidden('В канал пишут только владелец и администраторы');
  }
  if (chat.type === 'bot') {
    if (!bots(service).get(chat.botId ?? 0)?.enabled) throw forbidden('Этот бот сейчас выключен');
    if (member.blocked) throw forbidden('Вы заблокировали этого бота');
  }
  if (!isBetweenTwo(chat)) return;
  const other = service.chats.membersOf(chat.id).find((one) => one.userId !== user.id);
  const peer = service.users.get(other?.userId ?? 0);
  if (!peer) throw forbidden('Собеседник удалил свой аккаунт');
  if (isBlockedBetween(service, user.id, peer.id)) throw forbidden('Вы не можете писать этому человеку');
  if (!admits(service, peer, 'writeMessages', user)) throw forbidden('Этот человек ограничил, кто может ему писать');
}

/** Whether somebody lets this person add them to groups and channels. */
export function mayInvite(service: Service, user: UserRow, invited: UserRow | undefined): boolean {
  if (!invited || isBlockedBetween(service, user.id, invited.id)) return false;
  return admits(service, invited, 'invite', user);
}
