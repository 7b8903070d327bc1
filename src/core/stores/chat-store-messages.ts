/** The actions of the chat store that change messages. */

import type { Chat } from '../records/chat';
import type { Message, MessageMark, Poll, Reaction } from '../records/message';
import { isNumericId } from '../text/ids';
import type { MessageStatus } from '../text/message-status';
import {
  isNewer,
  lastMessageSummary,
  lastTopLevelMessage,
  withChangedEnd,
  withMessages,
  withoutMessages,
} from './chat-merge';
import {
  editedFields,
  indexOfMessage,
  isNews,
  replaceAt,
  withKnownMessage,
  withNewMessage,
  withPeerRead,
  withReplacedMessage,
  withStatus,
} from './chat-after-message';
import {
  deletedBefore,
  isLocalOnlyMessage,
  mergeMessageLists,
  type MessageWindow,
  replaceWindowAmong,
} from './message-merge';
import { sortMessages } from './message-order';
import { type RecordChanges, REMOVED } from './record-changes';
import { tellMessagesRemoved } from './removal-news';

interface LatestPageOptions extends Pick<MessageWindow, 'newestKnownId' | 'allowsGap'> {
  /** The page holds only messages of this topic. All others stay. */
  topicId?: string | null;
}

export interface MessageActions {
  /** Adds messages to the loaded ones. An empty list removes the loaded messages. */
  setMessages: (chatId: string, messages: Message[]) => void;
  /** Adds missed messages. The newest of them may become the last message of the chat. */
  mergeMessages: (chatId: string, messages: Message[]) => void;
  /** Adds older messages. */
  prependMessages: (chatId: string, messages: Message[]) => void;
  /** Replaces the newest messages by this page. Older ones stay only if no message can be missing in between. */
  replaceLatestMessages: (chatId: string, page: Message[], hasOlder?: boolean, options?: LatestPageOptions) => void;
  /** Like `replaceLatestMessages`, for the comments of one post. */
  replaceThreadMessages: (
    chatId: string,
    parentMessageId: string,
    page: Message[],
    hasOlder?: boolean,
    options?: Pick<MessageWindow, 'newestKnownId' | 'allowsGap'>,
  ) => void;
  /** Keeps only the newest messages, at least one. */
  trimMessages: (chatId: string, count: number) => void;
  /** Removes loaded messages from this device. The service keeps them. */
  forgetMessages: (chatId: string, isForgotten: (message: Message) => boolean) => void;
  /** Removes the loaded messages if all of them can be loaded again. */
  unloadMessages: (chatId: string) => void;

  /** Adds a message that was just written or received. A new message moves its chat to the top. */
  addMessage: (chatId: string, message: Message) => void;
  /** Replaces a message by the service's copy: a sent message under its first id, or an edited one. */
  replaceMessage: (chatId: string, oldId: string, message: Message) => void;
  removeMessage: (chatId: string, messageId: string) => void;
  removeMessages: (chatId: string, messageIds: readonly string[]) => void;
  patchMessage: (chatId: string, messageId: string, fields: Partial<Message>) => void;
  updateMessagePoll: (chatId: string, messageId: string, poll: Poll) => void;
  updateMessageReactions: (chatId: string, messageId: string, reactions: Reaction[]) => void;
  /** Changes the status of a message, but never back to an earlier one. */
  updateMessageStatus: (chatId: string, messageId: string, status: MessageStatus) => void;
  /** The other person has read all messages up to this one. */
  markPeerRead: (chatId: string, readUpToId: string | number, ownUserId: string | null) => void;
}

interface ChatPlaces {
  find: (chatId: string) => Chat | undefined;
  /** Replaces a known chat and keeps its place. */
  put: (chat: Chat) => void;
  putOnTop: (chat: Chat) => void;
  changes: RecordChanges<Message, MessageMark>;
}

type Next = (chat: Chat, messages: Message[]) => Chat;

export function createMessageActions({ find, put, putOnTop, changes }: ChatPlaces): MessageActions {
  /** Changes a chat. If `next` returns the same chat, the store does not change. */
  const change = (chatId: string, next: Next) => {
    const chat = find(chatId);
    const changed = chat && next(chat, chat.messages ?? []);
    if (changed && changed !== chat) put(changed);
  };

  /** What a page lacks was deleted while this device was away, and no event has told of it. */
  const replacePeriod = (chatId: string, page: readonly Message[], hasOlder: boolean, next: Next) => {
    const before = find(chatId)?.messages ?? [];
    change(chatId, next);
    const messageIds = deletedBefore(page, hasOlder, before, find(chatId)?.messages ?? []);
    if (messageIds.length > 0) tellMessagesRemoved({ chatId, messageIds });
  };

  /** Notes new values of some fields, which pages may lack that were requested earlier. */
  const note = (messageId: string, fields: Partial<Message>) => {
    if (isNumericId(messageId)) changes.note(messageId, (message) => message && { ...message, ...fields });
  };

  /** The service's messages with the changes under way, and without those that are being deleted. */
  const withChangesUnderWay = (messages: readonly Message[]): Message[] =>
    messages.flatMap((message) => changes.over(message.id, message) ?? []);

  const removeMessages: MessageActions['removeMessages'] = (chatId, messageIds) => {
    for (const id of messageIds) changes.note(id, REMOVED.change);
    tellMessagesRemoved({ chatId, messageIds });
    change(chatId, (chat, messages) => {
      const gone = new Set(messageIds);
      const others = <Entry extends { id: string }>(list: Entry[]) => list.filter(({ id }) => !gone.has(id));
      const last = messages.at(-1);
      const wasLoadedLast = last !== undefined && gone.has(last.id) && !isNewer(chat.lastMessageId, last.id);
      const wasLast = gone.has(chat.lastMessageId ?? '') || wasLoadedLast;
      const kept = others(messages);
      const pinnedMessages = chat.pinnedMessages && others(chat.pinnedMessages);
      return { ...chat, pinnedMessages, messages: kept, ...(wasLast && lastMessageSummary(kept)) };
    });
  };

  const patchMessage: MessageActions['patchMessage'] = (chatId, messageId, fields) => {
    note(messageId, fields);
    change(chatId, (chat, messages) => {
      const index = indexOfMessage(messages, messageId);
      const message = messages[index];
      if (!message) return chat;
      const next = { ...message, ...fields };
      // A message is at the end while it is being sent. After a failure, it returns to the time when it was written.
      const sorted = sortMessages(replaceAt(messages, index, changes.onTop(messageId, next) ?? next));
      return index === messages.length - 1 ? withChangedEnd(chat, sorted) : { ...chat, messages: sorted };
    });
  };

  return {
    setMessages: (chatId, incoming) =>
      change(chatId, (chat, messages) => {
        if (incoming.length === 0) return messages.length > 0 ? { ...chat, messages: [] } : chat;
        const merged = mergeMessageLists(messages, withChangesUnderWay(incoming));
        return merged === messages ? chat : withMessages(chat, merged);
      }),
    mergeMessages: (chatId, incoming) =>
      change(chatId, (chat, messages) => {
        const merged = mergeMessageLists(messages, withChangesUnderWay(incoming));
        if (merged === messages) return chat;
        const last = lastTopLevelMessage(merged);
        const bringsLast = last && incoming.some(({ id }) => id === last.id);
        return bringsLast ? withChangedEnd(chat, merged) : withMessages(chat, merged);
      }),
    prependMessages: (chatId, incoming) =>
      change(chatId, (chat, messages) => {
        const knownIds = new Set(messages.map(({ id }) => id));
        const older = withChangesUnderWay(incoming).filter(({ id }) => !knownIds.has(id));
        return older.length > 0 ? { ...chat, messages: sortMessages([...older, ...messages]) } : chat;
      }),
    replaceLatestMessages: (chatId, page, hasOlder = false, { topicId, ...window } = {}) =>
      replacePeriod(chatId, page, hasOlder, (chat, messages) => {
        const isCovered = (message: Message) => !message.parentMessageId && (!topicId || message.topicId === topicId);
        const merged = replaceWindowAmong(messages, isCovered, withChangesUnderWay(page), { hasOlder, ...window });
        if (merged === messages) return chat;
        return topicId ? withChangedEnd(chat, merged) : { ...chat, messages: merged, ...lastMessageSummary(merged) };
      }),
    replaceThreadMessages: (chatId, parentMessageId, page, hasOlder = false, window = {}) =>
      replacePeriod(chatId, page, hasOlder, (chat, messages) => {
        const isCovered = (message: Message) => (message.parentMessageId ?? '') === parentMessageId;
        const merged = replaceWindowAmong(messages, isCovered, withChangesUnderWay(page), { hasOlder, ...window });
        return merged === messages ? chat : { ...chat, messages: merged };
      }),
    trimMessages: (chatId, count) =>
      change(chatId, (chat, messages) => {
        const kept = Math.max(1, Math.floor(count));
        return messages.length > kept ? withMessages(chat, messages.slice(-kept)) : chat;
      }),
    forgetMessages: (chatId, isForgotten) =>
      change(chatId, (chat, messages) => {
        // The list of chats reads the text of the last one.
        const mustStay = ({ id }: Message) => !isNumericId(id) || id === chat.lastMessageId;
        const kept = messages.filter((message) => mustStay(message) || !isForgotten(message));
        return kept.length < messages.length ? withMessages(chat, kept) : chat;
      }),
    unloadMessages: (chatId) =>
      change(chatId, (chat, messages) => (messages.some(isLocalOnlyMessage) ? chat : withoutMessages(chat))),

    addMessage: (chatId, message) => {
      const chat = find(chatId);
      if (!chat) return;
      if (isNews(chat, message)) putOnTop(withNewMessage(chat, message));
      else change(chatId, (_chat, messages) => withKnownMessage(chat, messages, message));
    },
    replaceMessage: (chatId, oldId, message) => {
      if (oldId === message.id) note(oldId, editedFields(message));
      const [shown = message] = withChangesUnderWay([message]);
      change(chatId, (chat, messages) => withReplacedMessage(chat, messages, oldId, shown));
    },
    removeMessage: (chatId, messageId) => removeMessages(chatId, [messageId]),
    removeMessages,
    patchMessage,
    updateMessagePoll: (chatId, messageId, poll) => patchMessage(chatId, messageId, { poll }),
    updateMessageReactions: (chatId, messageId, reactions) => patchMessage(chatId, messageId, { reactions }),
    updateMessageStatus: (chatId, messageId, status) =>
      change(chatId, (chat, messages) => withStatus(chat, messages, messageId, status)),
    markPeerRead: (chatId, readUpToId, ownUserId) =>
      change(chatId, (chat) => withPeerRead(chat, readUpToId, ownUserId)),
  };
}
