/*
 * Takes in new, forwarded and edited messages. A new message passes through a fixed chain:
 * repeated attempts are answered first, then access to the chat and the client id are checked, the
 * body is read, the right to write is checked, and only then is the message stored or published.
 * Forwarding builds copies and publishes each; editing changes the stored row in place and
 * announces it. The answers show the message as the acting user sees it.
 */
import {
  isManager,
  isVisible,
  refuseBlocked,
  requireMember,
  requireMessage,
  requireVisit,
  requireWriting,
  speaksForChannel,
  type Visit,
} from '../chats/access.ts';
import { announceEdit } from '../chats/announce.ts';
import { friendshipOf } from '../people/friendships.ts';
import { refuseCrowds, startLiveShare } from '../location/live-shares.ts';
import { publishMessage } from './publish-message.ts';
import { type NewMessage, storeMessage } from './store-message.ts';
import { topicOfForwards, topics } from '../groups/topic-rows.ts';
import { ApiError, badRequest, forbidden, notFound } from '../http/api-error.ts';
import { readAttachments } from './read-attachments.ts';
import { readId, readIds, readText, readTime, readWritten } from '../http/read.ts';
import type { Call, Service } from '../service.ts';
import type { ChatRow, MessageRow, UserRow } from '../state/records.ts';
import { chatFor } from '../chats/chat-view.ts';
import { messageFor } from './message-view.ts';

const MAX_BODY = 100_000;
/**
 * Further messages in one forward are dropped without an error.
 */
const MAX_AT_ONCE = 200;

/** Sending, forwarding and editing messages. */
export function registerMessageSending(service: Service): void {
  const reply = (user: UserRow, message: MessageRow) => {
    const chat = service.chats.chat(message.chatId);
    // The chat would appear in the list of a visitor who has only commented.
    const isMember = service.chats.member(message.chatId, user.id) !== undefined;
    return {
      message: messageFor(service, user, message),
      ...(chat && isMember && { chat: chatFor(service, user, chat) }),
    };
  };

  service.route('POST /chats/:chatId/messages', (call) => {
    const { user, params, body } = call;
    const clientId = readText(body.clientId, 300);
    // Comes before the checks of the chat, so a repeated attempt gets its message back even if the
    // user may no longer write.
    const sent = clientId ? findSent(service, user, clientId) : undefined;
    if (sent) return reply(user, sent);
    const visit = requireVisit(service, user, params.chatId);
    refuseServiceLines(service, user, visit, clientId);
    const message = readMessage(service, call, visit);
    // Has to follow readMessage, which finds out whether this is a comment.
    requireWriting(service, user, visit, message.parentMessageId !== undefined);
    refuseCrowds(visit.chat, message.attachments ?? []);
    // A scheduled message is stored without being published, and no live share starts for it.
    if (message.scheduledAt) return reply(user, storeMessage(service, message));
    const published = publishMessage(service, message);
    startLiveShare(service, published, { sentAttachments: body.attachments, sessionId: call.session.id });
    return reply(user, published);
  });

  service.route('POST /messages/forward', ({ user, body }) => {
    const membership = requireMember(service, user, body.targetChatId);
    requireWriting(service, user, membership);
    // All originals are checked before the first copy is published, so one that the user may not
    // see stops the whole forward.
    const originals = readIds(body.messageIds)
      .slice(0, MAX_AT_ONCE)
      .map((id) => requireMessage(service, user, id).message);
    if (!originals.length) throw badRequest('Нечего пересылать');
    const copies = originals.map((original) =>
      publishMessage(service, {
        chatId: membership.chat.id,
        senderId: user.id,
        ...(membership.chat.type === 'channel' && { asChannel: true }),
        topicId: topicOfForwards(service, membership.member),
        ...copyOf(original),
        ...(body.hideSender !== true && { forwardedFrom: sourceOf(original) }),
      }),
    );
    return {
      messages: copies.map((message) => messageFor(service, user, message)),
      chat: chatFor(service, user, membership.chat),
    };
  });

  service.route('PATCH /messages/:messageId', ({ user, params, body }) => {
    const { message, chat, member } = requireMessage(service, user, params.messageId);
    // Managers may edit the posts of a channel, whoever wrote them, but not the comments of
    // others.
    const isPost = chat.type === 'channel' && !message.parentMessageId;
    const mayWrite = member !== undefined || message.parentMessageId !== undefined;
    if (!mayWrite || !(message.senderId === user.id || (isPost && isManager(member)))) {
      throw forbidden('Изменить сообщение может только его автор');
    }
    refuseBlocked(service, user, chat, message.parentMessageId !== undefined);
    const added = readAttachments(body.attachments);
    // Without a body the text stays as it is; an empty one removes it, which is allowed while a
    // file or poll remains.
    const text = typeof body.body === 'string' ? readBody(body.body) : message.body;
    if (!text && !message.attachments.length && !added.length && !message.pollId) throw badRequest('Введите текст');
    // Everything that can refuse the edit is done by now, so a refused edit leaves the row
    // unchanged.
    message.body = text;
    // Files can only be added here. The ones already in the message stay.
    message.attachments = [...message.attachments, ...added];
    message.editedAt = new Date().toISOString();
    // Others do not know of a scheduled message yet, so only the editor is told.
    announceEdit(service, message, message.scheduledAt ? { userIds: [user.id] } : {});
    return { message: messageFor(service, user, message) };
  });

  service.route('POST /client/send-failure', () => ({ logged: true }));
}

/** The message of an earlier attempt. Clients repeat a message until they get an answer. */
function findSent(service: Service, user: UserRow, clientId: string): MessageRow | undefined {
  const messageId = service.chats.sentAs(user.id, clientId);
  const message = service.chats.message(messageId);
  // The client id is still known although the message is gone. Without this answer a repeated
  // attempt would store the deleted message again.
  if (messageId && !message) throw new ApiError(410, 'Сообщение уже удалено');
  return message;
}

const readBody = (value: unknown): string => readWritten(value, 'Сообщение', MAX_BODY).trim();

/** The client shows messages with these client ids as lines of the service, so users must not send them. */
function refuseServiceLines(service: Service, user: UserRow, { chat }: Visit, clientId: string): void {
  if (/^system:/i.test(clientId)) throw badRequest('Неверный номер сообщения');
  if (!/^friendreq:/i.test(clientId)) return;
  // Such a line is accepted only while a friend request from this user to the other member is
  // open.
  const peer = service.chats.membersOf(chat.id).find((member) => member.userId !== user.id);
  const request = chat.type === 'private' && peer && friendshipOf(service, user.id, peer.userId);
  if (!request || request.accepted || request.askedBy !== user.id) throw badRequest('Сначала предложите дружбу');
}

function readMessage(service: Service, { user, body }: Call, visit: Visit): NewMessage {
  const { chat } = visit;
  const text = readBody(body.body);
  const attachments = readAttachments(body.attachments);
  if (!text && !attachments.length) throw badRequest('Сообщение пустое');
  // A reply to a message in another chat, or to one the user cannot see, is sent as a plain
  // message.
  const replyTo = service.chats.message(readId(body.replyToId));
  const quote = readText(body.replyQuote, MAX_BODY);
  // A time that has already passed is left out below, so the message goes out at once.
  const scheduledAt = readTime(body.scheduledAt);
  const parentMessageId = readParent(service, chat, body.parentMessageId);
  return {
    chatId: chat.id,
    senderId: user.id,
    ...(speaksForChannel(visit, parentMessageId) && { asChannel: true }),
    clientId: readText(body.clientId, 300) || undefined,
    body: text,
    attachments,
    parentMessageId,
    topicId: readTopic(service, chat.id, body.topicId),
    mediaGroupId: readText(body.mediaGroupId, 200) || undefined,
    ...(replyTo?.chatId === chat.id &&
      isVisible(replyTo, user) && { replyTo: { id: replyTo.id, ...(quote && { quote }) } }),
    ...(scheduledAt && scheduledAt > new Date().toISOString() && { scheduledAt }),
    ...(body.silent === true && { silent: true }),
    ...(body.linkPreviewDisabled === true && { linkPreviewDisabled: true }),
  };
}

export function readParent(service: Service, chat: ChatRow, value: unknown): number | undefined {
  if (value === undefined || value === null) return undefined;
  if (chat.type !== 'channel') throw badRequest('Комментарии есть только в каналах');
  const post = service.chats.message(readId(value));
  // A comment cannot have comments, so a message with a parent is refused. A missing post fails
  // the first test, as undefined is no chat id.
  if (post?.chatId !== chat.id || post.parentMessageId) throw notFound('Публикация удалена');
  return post.id;
}

export function readTopic(service: Service, chatId: number, value: unknown): number | undefined {
  if (value === undefined || value === null) return undefined;
  const topic = topics(service).get(readId(value) ?? 0);
  // Also refuses an unknown topic, since its chatId is undefined here.
  if (topic?.chatId !== chatId) throw badRequest('Эта тема удалена');
  return topic.id;
}

/** The content of a forwarded copy. Files are shared, not copied. A live position no longer moves. */
function copyOf(message: MessageRow): Partial<NewMessage> {
  const { body, attachments, pollId, mediaGroupId, linkPreviewDisabled } = message;
  return {
    body,
    pollId,
    mediaGroupId,
    linkPreviewDisabled,
    attachments: attachments.map((attachment) => {
      if (!attachment.meta?.live) return attachment;
      // Picks out the fields of the live share and keeps the others, such as the position. The
      // attachment of the original is not changed.
      const { live: _live, shareId: _share, indefinite: _open, expiresAt: _end, ...meta } = attachment.meta;
      return { ...attachment, meta };
    }),
  };
}

/** The original author stays the same after any number of forwards. */
function sourceOf({ forwardedFrom, senderId, senderBotId, asChannel, chatId }: MessageRow) {
  // A message from Anna that Igor forwards and Vera forwards again still names Anna. A channel
  // post names the channel, so its writer stays hidden.
  return forwardedFrom ?? (asChannel ? { chatId } : { senderId, senderBotId });
}
