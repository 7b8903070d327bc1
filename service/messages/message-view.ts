/*
 * Builds what a client receives for a message, cut to what the viewer may know: the status goes
 * only to the sender, a channel post names the channel, and its writer is added only for the
 * writer. The helpers turn stored parts, such as a reply, a forward or the marks, into their
 * visible form by looking up the current rows. Parts whose rows are gone shrink or disappear.
 */
import { bots } from '../bots/bot-rows.ts';
import { statusOf } from './delivery-marks.ts';
import { marks } from '../groups/marks.ts';
import { polls } from './poll-rows.ts';
import type { Service } from '../service.ts';
import type { ChatRow, MessageRow, UserRow } from '../state/records.ts';
import { botRefOf } from '../bots/bot-view.ts';
import { pollFor } from './poll-view.ts';
import { personFor } from '../people/user-view.ts';

/** The message as one user sees it. Null is a visitor without a session. */
export function messageFor(service: Service, viewer: UserRow | null, message: MessageRow) {
  const chat = service.chats.chat(message.chatId);
  // Without the first test, a message that has no sender would count as a visitor's own, because
  // both ids are undefined.
  const own = message.senderId !== undefined && message.senderId === viewer?.id;
  const poll = polls(service).get(message.pollId ?? 0);
  // Comments and service lines in a channel get no views or comment counts.
  const isPost = chat?.type === 'channel' && !message.parentMessageId && !message.system;
  const importantAt = importantTime(message, viewer);
  return {
    id: message.id,
    chatId: message.chatId,
    clientId: message.clientId,
    topicId: message.topicId,
    parentMessageId: message.parentMessageId,
    mediaGroupId: message.mediaGroupId,
    ...authorOf(service, viewer, message, chat),
    body: message.body,
    attachments: message.attachments,
    createdAt: message.createdAt,
    editedAt: message.editedAt,
    expiresAt: message.expiresAt,
    scheduledAt: message.scheduledAt,
    ...(own && { status: statusOf(service, message) }),
    replyPreview: replyPreviewFor(service, viewer, message),
    forwardedFrom: forwardedFor(service, viewer, message),
    reactions: Object.entries(message.reactions).map(([reaction, userIds]) => ({
      reaction,
      count: userIds.length,
      userIds,
    })),
    messageStatuses: marksOn(service, message),
    ...(poll && { poll: pollFor(service, viewer, poll) }),
    inlineKeyboard: message.inlineKeyboard,
    ...(importantAt && { important: true, importantAt }),
    ...(isPost && {
      views: Object.keys(message.views ?? {}).length,
      commentsEnabled: chat.commentsEnabled === true,
      commentCount: service.chats.comments(message.id).length,
    }),
    linkPreviewDisabled: message.linkPreviewDisabled,
    system: message.system,
    systemKind: message.systemKind,
  };
}

/** The kind of a message: "photo", "poll", "text" and so on. */
function kindOf(message: MessageRow): string {
  // Only the first file decides: an album that starts with a photo is a photo, even if a video
  // follows.
  return message.pollId ? 'poll' : (message.attachments[0]?.kind ?? 'text');
}

/** A message in one line. For a poll, this is the question. */
export function summaryOf(service: Service, message: MessageRow): string {
  const poll = polls(service).get(message.pollId ?? 0);
  return poll && !message.body ? `📊 ${poll.question}` : message.body;
}

export function authorNameOf(service: Service, message: MessageRow): string | undefined {
  // Gives the title and not the writer, whose name must not show on a channel post.
  if (message.asChannel) return service.chats.chat(message.chatId)?.title;
  if (message.senderBotId) return bots(service).get(message.senderBotId)?.name;
  return service.users.get(message.senderId ?? 0)?.username;
}

/** The author of a message. The authors of channel posts are hidden from everybody except themselves. */
function authorOf(service: Service, viewer: UserRow | null, message: MessageRow, chat: ChatRow | undefined) {
  if (!message.asChannel || !chat) return writerFor(service, viewer, message);
  const senderChannel = { id: chat.id, name: chat.title, avatar: chat.avatar };
  return message.senderId === viewer?.id
    ? { ...writerFor(service, viewer, message), senderChannel }
    : { senderChannel };
}

function writerFor(service: Service, viewer: UserRow | null, ids: { senderId?: number; senderBotId?: number }) {
  if (ids.senderBotId) {
    const bot = bots(service).get(ids.senderBotId);
    // The id is sent even if the bot is gone, so the message still has an author.
    return { senderBotId: ids.senderBotId, ...(bot && { senderBot: botRefOf(bot) }) };
  }
  const sender = service.users.get(ids.senderId ?? 0);
  return { senderId: ids.senderId, ...(sender && { sender: personFor(service, viewer, sender) }) };
}

function replyPreviewFor(service: Service, viewer: UserRow | null, { replyTo, chatId }: MessageRow) {
  const original = service.chats.message(replyTo?.id);
  // The preview goes away with the original. It is built from the current text, so it follows
  // edits, while the quote stays as it was sent.
  if (!replyTo || original?.chatId !== chatId) return undefined;
  return {
    id: original.id,
    body: summaryOf(service, original),
    kind: kindOf(original),
    quote: replyTo.quote,
    ...authorOf(service, viewer, original, service.chats.chat(chatId)),
  };
}

function forwardedFor(service: Service, viewer: UserRow | null, { forwardedFrom }: MessageRow) {
  const channel = service.chats.chat(forwardedFrom?.chatId);
  // A forwarded post is shown with the channel in the place of the sender.
  if (channel) return { sender: { username: channel.title, login: channel.login, avatar: channel.avatar } };
  return forwardedFrom && writerFor(service, viewer, forwardedFrom);
}

function marksOn(service: Service, message: MessageRow) {
  // Object keys are strings, but marks are looked up by number. A mark that no longer exists is
  // skipped.
  return Object.entries(message.marks).flatMap(([id, { userIds, createdAt }]) => {
    const mark = marks(service).get(Number(id));
    return mark
      ? [{ id: mark.id, title: mark.title, color: mark.color, count: userIds.length, userIds, createdAt }]
      : [];
  });
}

function importantTime(message: MessageRow, viewer: UserRow | null): string | undefined {
  // The viewer's own entry goes before the one for everybody.
  return viewer ? (message.importantFor[viewer.id] ?? message.importantForAll) || undefined : undefined;
}
