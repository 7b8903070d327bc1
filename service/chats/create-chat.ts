import type { Service } from '../service.ts';
import type { ChatRow, ChatType, MemberRole, MemberRow, MemberType } from '../state/records.ts';

export interface NewMember {
  userId: number;
  type?: MemberType;
  role?: MemberRole;
  joinedAt?: string;
  /** Hides the chat from this user's list until its first message. */
  hidden?: boolean;
}

export interface NewChat extends Partial<Omit<ChatRow, 'id' | 'type' | 'pins'>> {
  type: ChatType;
  members: NewMember[];
}

/** Stores a chat with its members, without sending events. */
export function createChat(service: Service, { members, ...chat }: NewChat): ChatRow {
  const row: ChatRow = {
    visibility: 'private',
    createdAt: new Date().toISOString(),
    ...chat,
    id: service.state.nextId('chat'),
    pins: [],
  };
  service.chats.addChat(row);
  for (const member of members) addMember(service, row, { joinedAt: row.createdAt, ...member });
  return row;
}

/** Adds a member to a chat. Earlier messages count as read. An existing member does not change. */
export function addMember(service: Service, chat: ChatRow, member: NewMember): MemberRow {
  const known = service.chats.member(chat.id, member.userId, member.type);
  if (known) return known;
  const row: MemberRow = {
    type: 'user',
    role: 'member',
    joinedAt: new Date().toISOString(),
    ...member,
    chatId: chat.id,
    lastReadId: service.chats.history(chat.id).at(-1)?.id ?? 0,
    shownReadId: 0,
    pins: [],
  };
  service.chats.addMember(row);
  return row;
}

/** The chat of this type that only these two share, if there is one. */
export function findChatBetween(
  service: Service,
  type: 'private' | 'secret',
  userId: number,
  otherId: number,
): ChatRow | undefined {
  return service.chats
    .membershipsOf(userId)
    .filter(({ chatId }) => service.chats.member(chatId, otherId))
    .map(({ chatId }) => service.chats.chat(chatId))
    .find((chat) => chat?.type === type);
}
