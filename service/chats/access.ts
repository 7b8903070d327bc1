import { forbidden, notFound } from '../http/api-error.ts';
import { requireId } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { ChatRow, MemberRow, MessageRow, UserRow } from '../state/records.ts';
import { hasBlocked, isBlockedBetween } from '../people/blocks.ts';
import { bots } from '../bots/bot-rows.ts';
import { admits } from '../people/privacy.ts';

export interface Membership {
  chat: ChatRow;
  member: MemberRow;
}

/** A chat that the user can read. Visitors of public chats are no members. */
export type Visit = Pick<Membership, 'chat'> & Partial<Membership>;

/** The user's membership in a chat. For others, a private chat does not seem to exist. */
export function requireMember(service: Service, user: UserRow, chatId: unknown): Membership {
  const { chat, member } = requireVisit(service, user, chatId);
  if (!member) throw forbidden(JOIN_FIRST);
  return { chat, member };
}

const JOIN_FIRST = 'Сначала вступите в этот чат';

export function requireVisit(service: Service, user: UserRow, chatId: unknown): Visit {
  const chat = requireReadable(service, user, chatId);
  return { chat, member: service.chats.member(chat.id, user.id) };
}

/** Like `requireMember`, for actions of the owner and admins. */
export function requireManager(service: Service, user: UserRow, chatId: unknown): Membership {
  const membership = requireMember(service, user, chatId);
  if (!isManager(membership.member)) throw forbidden('Это могут только владелец и администраторы');
  return membership;
}

export const isManager = (member: MemberRow | undefined) => member?.role === 'owner' || member?.role === 'admin';

/** Whether a message appears under the name of its channel: all posts, and the owner's comments. */
export const speaksForChannel = ({ chat, member }: Visit, parentMessageId: number | undefined): boolean =>
  chat.type === 'channel' && (parentMessageId === undefined || member?.role === 'owner');

/** Whether strangers may read the chat. */
export const isOpen = (chat: ChatRow) =>
  chat.visibility === 'public' && (chat.type === 'group' || chat.type === 'channel');

/** Whether the chat has two equal members. Both may do everything there. */
export const isBetweenTwo = (chat: ChatRow) => chat.type === 'private' || chat.type === 'secret';

export const mayRead = (service: Service, user: UserRow | null, chat: ChatRow) =>
  isOpen(chat) || service.chats.member(chat.id, user?.id) !== undefined;

export function requireReadable(service: Service, user: UserRow | null, chatId: unknown): ChatRow {
  const chat = service.chats.chat(requireId(chatId, 'Такого чата нет'));
  if (!chat || !mayRead(service, user, chat)) throw notFound('Чат не найден');
  return chat;
}

/** A message that the user can see, and its chat. */
export function requireMessage(service: Service, user: UserRow, messageId: unknown) {
  const message = service.chats.message(requireId(messageId, 'Такого сообщения нет'));
  const chat = message && service.chats.chat(message.chatId);
  const member = message && service.chats.member(message.chatId, user.id);
  if (!message || !chat || !mayRead(service, user, chat) || !isVisible(message, user))
    throw notFound('Сообщение не найдено');
  return { message, chat, member };
}

/** Whether the user can see the message. Scheduled messages are visible only to their author. */
export function isVisible(message: MessageRow, user: UserRow | null): boolean {
  if (message.scheduledAt && (!user || message.senderId !== user.id)) return false;
  return !user || !message.deletedFor.includes(user.id);
}

export function requireWriting(service: Service, user: UserRow, visit: Visit, comment = false): void {
  const refusal = writingRefusal(service, user, visit, comment);
  if (refusal) throw forbidden(refusal);
}

/**
 * The reason why the user may not write here, if any. `comment` is true for comments on a channel post. All readers of a
 * channel may write those.
 */
export function writingRefusal(
  service: Service,
  user: UserRow,
  { chat, member }: Visit,
  comment: boolean,
): string | undefined {
  if (chat.type === 'channel' && comment) {
    if (isBlockedIn(service, user.id, chat, comment)) return BLOCKED;
    return chat.commentsEnabled ? undefined : 'Комментарии в этом канале выключены';
  }
  if (!member) return JOIN_FIRST;
  if (chat.type === 'channel') {
    return isManager(member) ? undefined : 'В канал пишут только владелец и администраторы';
  }
  if (chat.type === 'bot') {
    if (!bots(service).get(chat.botId ?? 0)?.enabled) return 'Этот бот сейчас выключен';
    return member.blocked ? 'Вы заблокировали этого бота' : undefined;
  }
  return isBetweenTwo(chat) ? peerRefusal(service, user, chat) : undefined;
}

const BLOCKED = 'Недоступно из-за блокировки';

/**
 * Whether a block keeps the user away from the others in a chat: from the other one of two or, in the comments of a
 * channel, from its owner.
 */
export function isBlockedIn(service: Service, userId: number, chat: ChatRow, comment = false): boolean {
  const hasMember = (fits: (member: MemberRow) => boolean) => service.chats.membersOf(chat.id).some(fits);
  if (isBetweenTwo(chat)) return hasMember((other) => isBlockedBetween(service, userId, other.userId));
  return comment && hasMember(({ role, userId: ownerId }) => role === 'owner' && hasBlocked(service, ownerId, userId));
}

/** For what the others in the chat would notice, apart from new messages. */
export function refuseBlocked(service: Service, user: UserRow, chat: ChatRow, comment = false): void {
  if (isBlockedIn(service, user.id, chat, comment)) throw forbidden(BLOCKED);
}

function peerRefusal(service: Service, user: UserRow, chat: ChatRow): string | undefined {
  const other = service.chats.membersOf(chat.id).find((one) => one.userId !== user.id);
  const peer = service.users.get(other?.userId ?? 0);
  if (!peer) return 'Собеседник удалил свой аккаунт';
  if (isBlockedBetween(service, user.id, peer.id)) return 'Вы не можете писать этому человеку';
  return admits(service, peer, 'writeMessages', user) ? undefined : 'Этот человек ограничил, кто может ему писать';
}

/** Whether the invited user allows this user to add them to groups and channels. */
export function mayInvite(service: Service, user: UserRow, invited: UserRow | undefined): boolean {
  if (!invited || isBlockedBetween(service, user.id, invited.id)) return false;
  return admits(service, invited, 'invite', user);
}
