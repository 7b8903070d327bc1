import type { ChatRow, MemberRow, MemberType, MessageRow } from './records.ts';
import type { State } from './state.ts';

/** Chats, their members and their messages, with indexes for fast access. */
export class ChatStore {
  private readonly chats: Map<number, ChatRow>;
  private readonly members: Map<string, MemberRow>;
  private readonly messages: Map<number, MessageRow>;
  private readonly membersOfChat = new Groups<Map<string, MemberRow>>(() => new Map());
  private readonly chatsOfUser = new Groups<Map<number, MemberRow>>(() => new Map());
  private readonly histories = new Groups<MessageRow[]>(() => []);
  private readonly commentsOfPost = new Groups<MessageRow[]>(() => []);
  private readonly messagesOfPoll = new Groups<Set<MessageRow>>(() => new Set());
  private readonly scheduledInChat = new Groups<MessageRow[]>(() => []);
  /** The messages by sender and client id. Deleted messages stay here, so that a late repeat does not restore them. */
  private readonly sends = new Map<string, number>();
  private readonly timed = new Set<MessageRow>();
  /** The id of the newest message in all chats. */
  newestId = 0;

  constructor(state: State) {
    this.chats = state.table('chats');
    this.members = state.table('members');
    this.messages = state.table('messages');
    for (const member of this.members.values()) this.indexMember(member);
    const rows = [...this.messages.values()].sort((a, b) => a.id - b.id);
    for (const message of rows) this.indexMessage(message);
  }

  all(): Iterable<ChatRow> {
    return this.chats.values();
  }

  chat(id: number | undefined): ChatRow | undefined {
    return id === undefined ? undefined : this.chats.get(id);
  }

  addChat(chat: ChatRow): void {
    this.chats.set(chat.id, chat);
  }

  /** Removes a chat with its members and messages. */
  removeChat(chatId: number): void {
    for (const member of this.membersOf(chatId)) this.removeMember(member);
    this.clear(chatId);
    for (const message of this.scheduled(chatId).toReversed()) this.removeMessage(message);
    this.chats.delete(chatId);
  }

  /** All members of a chat, including bots, in the order in which they joined. */
  membersOf(chatId: number): MemberRow[] {
    return [...this.membersOfChat.peek(chatId).values()];
  }

  memberCount(chatId: number): number {
    return this.membersOfChat.peek(chatId).size;
  }

  member(chatId: number, userId: number | undefined, type: MemberType = 'user'): MemberRow | undefined {
    return userId === undefined ? undefined : this.members.get(memberKey({ chatId, userId, type }));
  }

  /** The user's memberships in all chats. */
  membershipsOf(userId: number): MemberRow[] {
    return [...this.chatsOfUser.peek(userId).values()];
  }

  addMember(member: MemberRow): void {
    this.members.set(memberKey(member), member);
    this.indexMember(member);
  }

  removeMember(member: MemberRow): void {
    const key = memberKey(member);
    this.members.delete(key);
    this.membersOfChat.peek(member.chatId).delete(key);
    if (member.type === 'user') this.chatsOfUser.peek(member.userId).delete(member.chatId);
  }

  message(id: number | undefined): MessageRow | undefined {
    return id === undefined ? undefined : this.messages.get(id);
  }

  /** The visible messages of a chat, oldest first. Excludes comments and scheduled messages. */
  history(chatId: number): readonly MessageRow[] {
    return this.histories.peek(chatId);
  }

  /** The last message of a chat that the user can see. */
  lastFor(chatId: number, userId: number): MessageRow | undefined {
    return this.history(chatId).findLast((message) => !message.deletedFor.includes(userId));
  }

  comments(postId: number): readonly MessageRow[] {
    return this.commentsOfPost.peek(postId);
  }

  scheduled(chatId: number): readonly MessageRow[] {
    return this.scheduledInChat.peek(chatId);
  }

  /** All messages with this poll. There may be several, because forwarded copies share the poll. */
  withPoll(pollId: number): MessageRow[] {
    return [...this.messagesOfPoll.peek(pollId)];
  }

  /** Messages that will appear or disappear automatically. */
  withDeadline(): MessageRow[] {
    return [...this.timed];
  }

  addMessage(message: MessageRow): void {
    this.messages.set(message.id, message);
    this.indexMessage(message);
  }

  removeMessage(message: MessageRow): void {
    for (const comment of this.comments(message.id).toReversed()) this.removeMessage(comment);
    this.messages.delete(message.id);
    this.timed.delete(message);
    this.messagesOfPoll.peek(message.pollId ?? 0).delete(message);
    const list = this.listOf(message);
    const index = firstFrom(list, message.id);
    if (list[index]?.id === message.id) list.splice(index, 1);
  }

  /** Deletes the history of a chat. Scheduled messages stay. */
  clear(chatId: number): void {
    for (const message of this.history(chatId).toReversed()) this.removeMessage(message);
  }

  /** The id of the message that the user has sent with this client id, even if it was deleted. */
  sentAs(senderId: number, clientId: string): number | undefined {
    return this.sends.get(`${senderId}:${clientId}`);
  }

  private indexMember(member: MemberRow): void {
    this.membersOfChat.of(member.chatId).set(memberKey(member), member);
    if (member.type === 'user') this.chatsOfUser.of(member.userId).set(member.chatId, member);
  }

  private indexMessage(message: MessageRow): void {
    this.listOf(message).push(message);
    if (message.pollId) this.messagesOfPoll.of(message.pollId).add(message);
    if (message.scheduledAt || message.expiresAt) this.timed.add(message);
    this.newestId = Math.max(this.newestId, message.id);
    if (message.senderId && message.clientId) this.sends.set(`${message.senderId}:${message.clientId}`, message.id);
  }

  private listOf(message: MessageRow): MessageRow[] {
    if (message.scheduledAt) return this.scheduledInChat.of(message.chatId);
    return message.parentMessageId
      ? this.commentsOfPost.of(message.parentMessageId)
      : this.histories.of(message.chatId);
  }
}

/** The index of the first message with this id or a greater one. */
export function firstFrom(messages: readonly MessageRow[], id: number): number {
  let low = 0;
  let high = messages.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((messages[middle]?.id ?? 0) < id) low = middle + 1;
    else high = middle;
  }
  return low;
}

function memberKey({ chatId, userId, type }: Pick<MemberRow, 'chatId' | 'userId' | 'type'>): string {
  return type === 'bot' ? `${chatId}:bot:${userId}` : `${chatId}:${userId}`;
}

/** Collections by owner. Each is created when its first item is added. */
class Groups<Collection> {
  private readonly groups = new Map<number, Collection>();
  private readonly empty: Collection;

  constructor(private readonly create: () => Collection) {
    this.empty = create();
  }

  of(id: number): Collection {
    let group = this.groups.get(id);
    if (!group) this.groups.set(id, (group = this.create()));
    return group;
  }

  /** For reading and removing. Does not create a missing collection. */
  peek(id: number): Collection {
    return this.groups.get(id) ?? this.empty;
  }
}
