import { create } from 'zustand';
import { isRecent } from '../is-recent';
import type { Chat } from '../records/chat';
import { isPlaceholderId } from '../records/chat-id';
import type { Message, MessageMark } from '../records/message';
import { type Moment, moment } from '../moment';
import { isNumericId } from '../text/ids';
import { hasFieldsOf, hasSameEntries, isSameData } from '../text/same-data';
import { isNewer, lastMessageSummary, mergeChatRecord, withMessages } from './chat-merge';
import { type ChatMark, setArchived, setCommentsEnabled, setMuted, setPinned } from './chat-changes';
import { createMessageActions, type MessageActions } from './chat-store-messages';
import { type MessageNews, rowAfterMessage } from './chat-after-message';
import { isLocalOnlyMessage } from './message-merge';
import { createRecordChanges, REMOVED } from './record-changes';
import { tellMessagesRemoved } from './removal-news';

interface ChatActions {
  /** For the navigation only. To open a chat, send "chat-open-id". */
  setActiveChatId: (chatId: string | null) => void;
  /**
   * Replaces the list by that of the service. The open chat and chats that only this device knows stay. An answer says when
   * it was requested.
   */
  setChats: (chats: Chat[], askedAt?: Moment) => void;
  /** Takes these chats as they are. For a list that cannot be drawn: `setChats` would keep parts of the broken chats. */
  replaceChats: (chats: Chat[]) => void;
  /** Updates a chat, or adds a new one on top. Loaded messages stay. */
  upsertChat: (chat: Chat) => void;
  removeChat: (chatId: string) => void;
  /** Removes all messages of a chat that the service had. The chat stays at its place in the list. */
  clearMessages: (chatId: string) => void;

  // What the service has done, or knows nothing of. The changes of the user go through `chatChanges`.
  /** `upToId` is the new read mark of the user, by default the last message. */
  markRead: (chatId: string, unread?: number, upToId?: string) => void;
  markUnread: (chatId: string) => void;
  archiveChat: (chatId: string) => void;
  unarchiveChat: (chatId: string) => void;
  muteChat: (chatId: string) => void;
  unmuteChat: (chatId: string) => void;
  pinChat: (chatId: string) => void;
  unpinChat: (chatId: string) => void;
  setChatMembership: (chatId: string, isMember: boolean, fields?: Partial<Chat>) => void;
}

interface ChatState extends ChatActions, MessageActions {
  /** In the order of the service, with newly active chats first. The chat list sorts them for the screen. */
  chats: Chat[];
  /** The chat on screen. */
  activeChatId: string | null;
  /** Whether new messages are visible. False while the user has scrolled up or reads the comments. */
  seesNewMessages: boolean;
  /** The only topic of the open group that is on screen; null for all. */
  shownTopicId: string | null;
  /** When the user has last moved chats in the list, see `noteOwnMove`. */
  movedAt?: Moment;
}

type ChatCacheSaver = (chats: Chat[]) => unknown;

let chatCacheSaver: ChatCacheSaver | null = null;

/** Sets the function that saves the list at once after a pin or an archive move, so that a reload shows the change. */
export function setChatCacheSaver(saver: ChatCacheSaver | null): void {
  chatCacheSaver = saver;
}

/** What the user changes in a message before the service has confirmed it. Deletions go through `removeWhile`. */
export const messageChanges = createRecordChanges<Message, MessageMark>((messageId) => ({
  read: () => findHome(messageId)?.message,
  show: (message) => {
    // A message that was unloaded stays away, or its chat would have a gap.
    const home = message && findHome(messageId);
    if (!home) return;
    const { text, caption, reactions, messageStatuses } = message;
    const marks = { text, caption, reactions, messageStatuses } satisfies Record<MessageMark, unknown>;
    if (hasFieldsOf(home.message, marks)) return;
    const next = { ...home.message, ...marks };
    const { chat } = home;
    put(
      withMessages(
        chat,
        messagesOf(chat.id).map((one) => (one === home.message ? next : one)),
      ),
    );
  },
}));

/** The messages of an answer, with everything that has changed in them after it was requested. */
export const withChangesSince = (askedAt: Moment, messages: readonly Message[]): Message[] =>
  messages.flatMap((message) => messageChanges.since(message.id, askedAt, message) ?? []);

/** All chats of the signed-in user with their loaded messages. An action keeps the records that it does not change. */
export const useChatStore = create<ChatState>()((set, get) => {
  const putOnTop = (chat: Chat) => set({ chats: [chat, ...get().chats.filter(({ id }) => id !== chat.id)] });

  return {
    chats: [],
    activeChatId: null,
    seesNewMessages: true,
    shownTopicId: null,
    ...createMessageActions({ find: findChat, put, putOnTop, changes: messageChanges }),

    setActiveChatId: (activeChatId) => {
      if (activeChatId !== get().activeChatId) set({ activeChatId });
    },
    setChats: (incoming, askedAt) => {
      const next = mergeChatLists(get(), incoming, askedAt);
      const { chats } = get();
      if (!hasSameEntries(chats, next)) set({ chats: next });
    },
    replaceChats: (chats) => set({ chats }),
    upsertChat: (incoming) => {
      const known = findChat(incoming.id);
      const chat = chatChanges.over(
        incoming.id,
        known ? { ...known, ...incoming, messages: known.messages } : incoming,
      );
      if (!chat) return;
      if (!known) {
        putOnTop(chat);
        return;
      }
      const merged = keepManualUnread(known, mergeChatRecord(known, chat));
      if (!isSameData(known, merged)) put(merged);
    },
    removeChat: (chatId) => {
      tellMessagesRemoved({ chatId });
      chatChanges.confirm(chatId, REMOVED);
    },
    clearMessages: (chatId) => {
      tellMessagesRemoved({ chatId });
      const emptied = { preview: '', time: '', pinnedMessages: [] };
      const lastId = findChat(chatId)?.lastMessageId;
      const unsent = messagesOf(chatId).filter(isLocalOnlyMessage);
      // Answers that were requested earlier still have the messages, and lists the last text and the pins.
      for (const { id } of messagesOf(chatId)) if (isNumericId(id)) messageChanges.note(id, REMOVED.change);
      chatChanges.note(chatId, (chat) =>
        chat && !isNewer(chat.lastMessageId, lastId) ? { ...chat, ...emptied } : chat,
      );
      const summary = unsent.length > 0 && lastMessageSummary(unsent);
      patchChat(chatId, { ...emptied, ...summary, messages: unsent, unread: 0, manualUnread: undefined });
    },

    markRead: (chatId, unread = 0, upToId = findChat(chatId)?.lastMessageId) => {
      const mark = Math.max(findChat(chatId)?.lastReadMessageId ?? 0, isNumericId(upToId) ? Number(upToId) : 0);
      patchChat(chatId, { unread: Math.max(0, unread), manualUnread: undefined, lastReadMessageId: mark || null });
    },
    markUnread: (chatId) => {
      unreadMarks.set(chatId, Infinity);
      patchChat(chatId, { unread: Math.max(1, findChat(chatId)?.unread ?? 0), manualUnread: true });
    },
    archiveChat: (chatId) => chatChanges.confirm(chatId, setArchived(true)),
    unarchiveChat: (chatId) => chatChanges.confirm(chatId, setArchived(false)),
    muteChat: (chatId) => chatChanges.confirm(chatId, setMuted(true)),
    unmuteChat: (chatId) => chatChanges.confirm(chatId, setMuted(false)),
    pinChat: (chatId) => chatChanges.confirm(chatId, setPinned(true)),
    unpinChat: (chatId) => chatChanges.confirm(chatId, setPinned(false)),
    setChatMembership: (chatId, isMember, fields = {}) => {
      const myRole = fields.myRole ?? findChat(chatId)?.myRole;
      const { commentsEnabled, ...others } = fields;
      patchChat(chatId, { ...others, isMember, publicPreview: !isMember, myRole: isMember ? myRole : undefined });
      if (commentsEnabled !== undefined) chatChanges.confirm(chatId, setCommentsEnabled(commentsEnabled));
    },
  };
});

/** What the user changes in a chat before the service has confirmed it. */
export const chatChanges = createRecordChanges<Chat, ChatMark>((chatId) => ({
  read: () => findChat(chatId),
  show: (chat) => {
    const { chats } = useChatStore.getState();
    const known = findChat(chatId);
    if (!chat) useChatStore.setState({ chats: chats.filter(({ id }) => id !== chatId) });
    else if (!known) useChatStore.setState({ chats: [chat, ...chats] });
    else {
      const { peerId, pinned, pinnedAt, archived, muted, privateAccess, visibility, commentsEnabled } = chat;
      // The picture of a person also comes from their profile, of which the changes do not hear.
      const { avatar } = peerId ? known : chat;
      const marks = { avatar, pinned, pinnedAt, archived, muted, privateAccess, visibility, commentsEnabled };
      patchChat(chatId, marks satisfies Record<ChatMark, unknown>);
    }
    chatCacheSaver?.(useChatStore.getState().chats);
  },
}));

/** To be called when the user moves chats in the list, or out of it. They expect the others to make room. */
export const noteOwnMove = (): void => useChatStore.setState({ movedAt: moment() });

/** A chat as it stands now, for code outside of components. */
export function findChat(chatId: string): Chat | undefined {
  return findIn(useChatStore.getState().chats, chatId);
}

/** Whether the chat is on screen. One that somebody has just deleted is not. */
export const isChatOpen = (chatId: string): boolean =>
  useChatStore.getState().activeChatId === chatId && findChat(chatId) !== undefined;

/** Whether the open group shows the topic of this message, or all topics together. */
export function isTopicShown({ topicId }: Message): boolean {
  const { shownTopicId } = useChatStore.getState();
  return shownTopicId === null || shownTopicId === topicId;
}

/** Like `findChat`, for components. The component updates with the chat. */
export const useChat = (chatId: string | null | undefined): Chat | undefined =>
  useChatStore(({ chats }) => (chatId ? findIn(chats, chatId) : undefined));

const NO_MESSAGES: readonly Message[] = [];

/** The loaded messages of a chat. */
export const messagesOf = (chatId: string): readonly Message[] => findChat(chatId)?.messages ?? NO_MESSAGES;

export const findMessage = (chatId: string, messageId: string): Message | undefined =>
  messagesOf(chatId).find(({ id }) => id === messageId);

/** What has become of a loaded message since somebody has kept its id: the service gives it another one when it is sent. */
export const findAgain = (chatId: string, keptId: string): Message | undefined =>
  findMessage(chatId, keptId) ??
  (isNumericId(keptId) ? undefined : messagesOf(chatId).find(({ clientId }) => clientId === keptId));

/** A loaded message and its chat, for those who know only its id. */
export function findHome(messageId: string): { chat: Chat; message: Message } | undefined {
  for (const chat of useChatStore.getState().chats) {
    const message = chat.messages?.findLast(({ id }) => id === messageId);
    if (message) return { chat, message };
  }
  return undefined;
}

/** Changes some fields of a chat, if it is still in the list. Records of the service go through `upsertChat`. */
export function patchChat(chatId: string, fields: Partial<Chat>): void {
  const chat = findChat(chatId);
  if (chat && !hasFieldsOf(chat, fields)) put({ ...chat, ...fields });
}

/** Adds a new message and updates the chat's row. */
export function receiveMessage(chatId: string, message: Message, news: MessageNews): void {
  useChatStore.getState().addMessage(chatId, message);
  const chat = findChat(chatId);
  if (chat) patchChat(chatId, rowAfterMessage(chat, message, news));
}

/** When messages last came to a chat or were read there. What a list of the service brings is not noted. */
const countedAt = new Map<string, Moment>();

/** Whether the chat's count of unread messages is newer than an answer that was requested then. */
export const isCountedSince = (askedAt: Moment, chatId: string): boolean => (countedAt.get(chatId) ?? 0) > askedAt;

function put(chat: Chat): void {
  const chats = useChatStore.getState().chats.slice();
  const index = chats.findIndex(({ id }) => id === chat.id);
  const { unread, lastReadMessageId } = chats[index] ?? chat;
  if (unread !== chat.unread || lastReadMessageId !== chat.lastReadMessageId) countedAt.set(chat.id, moment());
  chats[index] = chat;
  useChatStore.setState({ chats });
}

let lastFound: { chats: Chat[]; chatId: string; chat?: Chat } | null = null;

/** After every change, all rows ask for the same chat. Only the first search goes through the list. */
function findIn(chats: Chat[], chatId: string): Chat | undefined {
  if (lastFound?.chats !== chats || lastFound.chatId !== chatId) {
    lastFound = { chats, chatId, chat: chats.find(({ id }) => id === chatId) };
  }
  return lastFound.chat;
}

function mergeChatLists(
  { chats: known, activeChatId }: Pick<ChatState, 'chats' | 'activeChatId'>,
  incoming: Chat[],
  askedAt?: Moment,
): Chat[] {
  const knownById = new Map(known.map((chat) => [chat.id, chat]));
  const merged = new Map<string, Chat>();
  for (const record of incoming) {
    const chat = merged.has(record.id) ? undefined : chatChanges.over(record.id, record, askedAt);
    if (chat) merged.set(chat.id, mergeListedChat(knownById.get(chat.id), chat));
  }
  // A sign-out sets an empty list. It must also close the open chat.
  const keepsOpenChat = incoming.length > 0;
  const unlisted = known.filter(
    (chat) =>
      !merged.has(chat.id) &&
      (isPlaceholderId(chat.id) || (chat.id === activeChatId && (keepsOpenChat || isVisitorPreview(chat)))),
  );
  chatChanges.keepOnly(new Set([...unlisted, ...incoming].map(({ id }) => id)));
  return [...unlisted, ...merged.values()];
}

function mergeListedChat(known: Chat | undefined, chat: Chat): Chat {
  if (!known) return chat;
  // Almost every chat is unchanged. Merging each one would take too long in a long list.
  if (hasFieldsOf(known, chat)) return known;
  const record = mergeChatRecord(known, { ...chat, messages: chat.messages ?? known.messages });
  const merged = keepManualUnread(known, record);
  // A list comes without messages, so for chats with loaded messages only the merged record can be compared.
  return known.messages && hasFieldsOf(known, merged) ? known : merged;
}

/** When the service has answered a mark as unread; Infinity until then. By chat. */
const unreadMarks = new Map<string, number>();
/** For this long after it has the mark, the service may still send older records. */
const UNREAD_MS = 30_000;

/** Call this when the service has answered a mark as unread. The user may then read the chat on another device. */
export const settleUnreadMark = (chatId: string): unknown => unreadMarks.set(chatId, Date.now());

/** Whether the user has marked the chat as unread, and the service has not answered yet. */
export const awaitsUnreadMark = ({ id, manualUnread }: Chat): boolean =>
  manualUnread === true && unreadMarks.get(id) === Infinity;

function keepManualUnread(known: Chat, chat: Chat): Chat {
  if (!known.manualUnread) return chat;
  const answeredAt = unreadMarks.get(chat.id) ?? -Infinity;
  const isWaiting = answeredAt === Infinity || isRecent(answeredAt, UNREAD_MS);
  if (!isWaiting) return chat.unread > 0 ? { ...chat, manualUnread: true } : chat;
  return { ...chat, manualUnread: true, unread: Math.max(chat.unread, known.unread, 1) };
}

const isVisitorPreview = ({ publicPreview, isMember }: Chat): boolean => publicPreview === true && isMember === false;
