/** Forwards messages to another chat. */

import { errorStatus } from '../../core/api/api-errors';
import { createMessageOnce } from '../../core/api/create-once';
import { forwardMessages } from '../../core/api/message-actions-api';
import { createTaskQueue } from '../../core/cache/task-queue';
import type { Chat } from '../../core/records/chat';
import { isPlaceholderId, SAVED_PLACEHOLDER_CHAT_ID } from '../../core/records/chat-id';
import type { Attachment, Message } from '../../core/records/message';
import { isUnreadable } from '../../core/secret/cipher';
import { findAgain, findChat, findMessage, useChatStore } from '../../core/stores/chat-store';
import { onMessagesRemoved } from '../../core/stores/removal-news';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isNumericId } from '../../core/text/ids';
import { untilDecided } from '../../message/unsaved-edits';
import { findCreated, materializePendingChat } from '../../composer/sending/real-chat';
import { sendConversationMessage } from '../../composer/sending/send-conversation-message';
import { fetchContextPage } from '../history/history-pages';

export interface ForwardRequest {
  /** The chat that has the messages. */
  chatId: string;
  messageIds: readonly string[];
}

/** Forwards to one chat, and creates it first if necessary. */
export async function forwardTo(target: Chat, asked: ForwardRequest, hideSender: boolean): Promise<void> {
  // The first message to somebody may have created its chat meanwhile.
  const chatId = findCreated(useChatStore.getState().chats, asked.chatId)?.id ?? asked.chatId;
  const request = { chatId, messageIds: asked.messageIds.map((id) => findAgain(chatId, id)?.id ?? id) };
  if (!request.messageIds.every(isNumericId)) throw new Error('Сообщение ещё не отправлено');
  const isSecret = target.kind === 'secret' || findChat(chatId)?.kind === 'secret';
  // Read the messages first, so that no chat is created when they cannot be sent.
  const messages = isSecret ? await readForSecretChat(request) : [];
  const targetId = await resolveTarget(target);
  if (isSecret) for (const message of messages) await sendAgain(targetId, message, hideSender);
  else await copyTo(targetId, request, hideSender);
}

async function resolveTarget({ id }: Chat): Promise<string> {
  if (!isPlaceholderId(id)) return id;
  const chat = await materializePendingChat(id, { pauseMs: 100 }).catch((error: unknown) => {
    if (errorStatus(error)) throw error;
    return null;
  });
  if (chat) return chat.id;
  throw new Error(id === SAVED_PLACEHOLDER_CHAT_ID ? 'Не удалось открыть Избранное' : 'Не удалось открыть переписку');
}

/** On a slow line, the user presses many chats before the first one has the messages. */
const inTurn = createTaskQueue();

/** The messages that were deleted while others waited. */
const deletedIds = new Set<string>();
onMessagesRemoved(({ messageIds = [] }) => {
  for (const id of messageIds) deletedIds.add(id);
});

/**
 * With a deleted message among them, the service would forward none. If all are deleted, it says so. A message whose deletion
 * was refused is there again.
 */
function withoutDeleted({ chatId, messageIds }: ForwardRequest): readonly string[] {
  const left = messageIds.filter((id) => !deletedIds.has(id) || findMessage(chatId, id));
  return left.length > 0 ? left : messageIds;
}

async function copyTo(targetId: string, request: ForwardRequest, hideSender: boolean): Promise<void> {
  const { chatId, messageIds } = request;
  const originals = messageIds.map((id) => findMessage(chatId, id));
  const { messages, chat } = await createMessageOnce({
    chatId: targetId,
    wish: ['forward', messageIds, hideSender],
    pick: (newest) => {
      const copies = newest.filter((message) => originals.some((original) => original && isCopy(message, original)));
      return copies.length < withoutDeleted(request).length ? undefined : { messages: copies, chat: null };
    },
    create: async () => {
      // The user forwards what the chat shows, also while the service does not have it yet.
      await untilDecided(messageIds);
      return inTurn(() => forwardMessages(targetId, withoutDeleted(request), hideSender));
    },
  });
  const { upsertChat, addMessage } = useChatStore.getState();
  if (chat) upsertChat(chat);
  for (const message of messages) addMessage(targetId, message);
}

const isCopy = (message: Message, original: Message): boolean =>
  message.kind === original.kind && message.text === original.text && filesOf(message) === filesOf(original);

/** Copies share the files of the original. Without comparing files, two photos without text would look the same. */
const filesOf = ({ attachments = [] }: Message): string => attachments.map(({ url }) => url).join('\n');

/** The service cannot read secret chats. So messages into or out of one are read here and sent as new messages. */
async function readForSecretChat({ chatId, messageIds }: ForwardRequest): Promise<Message[]> {
  const messages = await Promise.all(messageIds.map((id) => findMessage(chatId, id) ?? loadMessage(chatId, id)));
  if (messages.some(({ poll }) => poll)) throw new Error('Опрос нельзя переслать в секретный чат или из него');
  if (messages.some(isUnreadable)) throw new Error('Сообщение не расшифровано');
  return messages;
}

async function loadMessage(chatId: string, messageId: string): Promise<Message> {
  const { messages } = await fetchContextPage(chatId, messageId, null);
  const message = messages.find(({ id }) => id === messageId);
  if (!message) throw new Error('Сообщение не найдено');
  return message;
}

/** Resolves when the message is safely stored on this device. What happens to it later is shown in its chat. */
async function sendAgain(chatId: string, message: Message, hideSender: boolean): Promise<void> {
  const attachments = message.attachments?.map(asStored) ?? [];
  const sender = hideSender ? undefined : otherSenderOf(message);
  // For a new message, the service does not say whose words these are.
  const text = sender && message.text ? `Переслано от ${sender}:\n${message.text}` : message.text;
  const isKept = await new Promise<boolean>((resolve, reject) => {
    sendConversationMessage(chatId, { text, attachments }, () => resolve(true)).then(resolve, reject);
  });
  if (!isKept) throw new Error('Не удалось переслать сообщение');
}

/** Who wrote the message first, unless it was the user. */
function otherSenderOf({ from, author, forwardFrom }: Message): string | undefined {
  if (!forwardFrom) return from === 'me' ? undefined : author;
  const isOwn = forwardFrom.type === 'user' && forwardFrom.id === getSignedInUserId();
  return isOwn ? undefined : forwardFrom.name;
}

/** The file without the state of its first sending: its upload, and its live position. */
const asStored = (file: Attachment): Attachment => ({
  ...file,
  uploadId: undefined,
  uploadStatus: undefined,
  ...(file.meta?.live === true && { meta: { ...file.meta, live: false, shareId: undefined } }),
});
