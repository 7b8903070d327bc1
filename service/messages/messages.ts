/*
 * Answers requests for message pages, comments, search results and readers, and records channel
 * views. Handlers check access first, then take a list from `service.chats`. For pages, the
 * helpers of `pages.ts` filter and cut that list, and `write` turns the rows into what this viewer
 * gets. The two routes about readers share `requireAudience` and `readersOf`, so they agree on who
 * may look and who is listed. The route for views is the one handler here that assigns to a stored
 * row.
 */
import { isManager, requireMessage, requireReadable } from '../chats/access.ts';
import { polls } from './poll-rows.ts';
import { pageAround, pageBefore, pageBetween } from './pages.ts';
import { readTime } from '../chats/read-marks.ts';
import { badRequest, forbidden, notFound } from '../http/api-error.ts';
import { readCount, readId, readIds, readText } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { MessageRow, UserRow } from '../state/records.ts';
import { authorNameOf, messageFor } from './message-view.ts';
import { personFor } from '../people/user-view.ts';

const CHATS_AT_ONCE = 5;
const MIN_SEARCH_LENGTH = 2;

/** Reading messages. This does not mark them as read. */
export function registerMessages(service: Service): void {
  const { chats } = service;
  const write = (user: UserRow, messages: MessageRow[]) => messages.map((one) => messageFor(service, user, one));

  service.route('GET /chats/:chatId/messages', ({ user, params, query }) => {
    const chat = requireReadable(service, user, params.chatId);
    const history = chats.history(chat.id);
    // A period wins over `around` and `before`. Its answer has no cursor, just a flag that more
    // messages matched than the limit let through.
    if (query.from || query.to) {
      const { messages, truncated } = pageBetween(history, user, query);
      return { messages: write(user, messages), truncated };
    }
    const aroundId = readId(query.around);
    // Without this check, an unreadable number would fall through to `pageBefore` and quietly
    // return the newest page.
    if (query.around && !aroundId) throw badRequest('Неверный номер сообщения');
    const asked = chats.message(aroundId);
    if (asked && asked.chatId !== chat.id) throw notFound('Сообщение не найдено');
    // A comment is looked up among the comments of its post, so a link to a comment opens the
    // thread instead of the chat.
    const list = asked?.parentMessageId ? chats.comments(asked.parentMessageId) : history;
    // Up to half the limit, rounded up, goes to the asked message and what follows; older messages
    // fill the rest. With a limit of 50 and the newest message asked for, that is 1 plus up to 49
    // older ones.
    const page = aroundId ? pageAround(list, user, aroundId, query) : pageBefore(history, user, query);
    if (!page) throw notFound('Сообщение не найдено');
    return {
      messages: write(user, page.messages),
      prevCursor: page.prevCursor,
      ...(chat.type === 'private' && { peerHasWritten: history.some((message) => message.senderId !== user.id) }),
    };
  });

  service.route('POST /chats/messages/bulk', ({ user, body }) => {
    // The cut comes before the membership check, so foreign ids use up places: if one of the first
    // five is foreign, at most four chats come back. Such ids are left out of the answer without
    // an error.
    const pages = readIds(body.chatIds)
      .slice(0, CHATS_AT_ONCE)
      .filter((chatId) => chats.member(chatId, user.id))
      .map((chatId) => {
        // Passing `limit` alone keeps other fields of the body, such as a cursor or topic, from
        // applying to several chats at once.
        const { messages, prevCursor } = pageBefore(chats.history(chatId), user, { limit: body.limit });
        return [chatId, { messages: write(user, messages), prevCursor }];
      });
    return { chats: Object.fromEntries(pages) };
  });

  service.route('GET /messages/:postId/comments', ({ user, params, query }) => {
    const { message: post } = requireMessage(service, user, params.postId);
    // `commentCount` is the length of the whole list, including comments that the page filter
    // hides from this viewer.
    const comments = chats.comments(post.id);
    const { messages, prevCursor } = pageBefore(comments, user, query);
    return { messages: write(user, messages), prevCursor, commentCount: comments.length };
  });

  service.route('GET /chats/:chatId/messages/search', ({ user, params, query }) => {
    const chat = requireReadable(service, user, params.chatId);
    const words = readText(query.q).toLowerCase();
    if (words.length < MIN_SEARCH_LENGTH) return { results: [] };
    const found = chats.history(chat.id).flatMap((message) => {
      // The first matching text stands for the message, so a message gives at most one result even
      // if its body and a file name both match.
      const text = textsOf(service, message).find((one) => one.toLowerCase().includes(words));
      return text && !message.deletedFor.includes(user.id) ? [{ message, text }] : [];
    });
    // Takes the last matches of the history and turns them round, newest first. With five matches
    // and a limit of 2, the fifth comes first, then the fourth.
    return {
      results: found
        .slice(-readCount(query.limit, 100, 500))
        .reverse()
        .map(({ message, text }) => ({
          id: message.id,
          text,
          author: authorNameOf(service, message) ?? null,
          createdAt: message.createdAt,
        })),
    };
  });

  /** All users except the author who have read a message and let others know this. */
  const readersOf = (user: UserRow, message: MessageRow) =>
    chats.membersOf(message.chatId).flatMap((member) => {
      // Members that are not users, or whose user record is gone, have no person to show and drop
      // out below.
      const person = member.type === 'user' ? service.users.get(member.userId) : undefined;
      const readAt = readTime(member, message);
      if (!person || !readAt || person.id === message.senderId) return [];
      return [{ ...personFor(service, user, person), readAt }];
    });

  service.route('GET /chats/:chatId/messages/:messageId/audience', ({ user, params }) => {
    const message = requireAudience(service, user, params.messageId);
    // `count` includes every stored id, while `users` skips ids without a user record, so it can
    // be larger than the list.
    const reactions = Object.entries(message.reactions).map(([reaction, userIds]) => {
      const users = userIds.flatMap((id) => service.users.get(id) ?? []).map((one) => personFor(service, user, one));
      return { reaction, count: userIds.length, users };
    });
    return { readers: readersOf(user, message), reactions };
  });

  service.route('GET /chats/:chatId/messages/:messageId/seen', ({ user, params }) => {
    const readers = readersOf(user, requireAudience(service, user, params.messageId));
    return { seenBy: readers.map(({ id, username, avatar }) => ({ id, name: username, avatar })) };
  });

  service.route('POST /channels/:chatId/views', ({ user, params, body }) => {
    const chat = requireReadable(service, user, params.chatId);
    if (chat.type !== 'channel') return { trackingAvailable: false };
    for (const id of readIds(body.messageIds).slice(0, 50)) {
      // An id from another chat is skipped; otherwise access to one channel would allow marking
      // posts elsewhere. Views are keyed by user, so a repeated view replaces the time and adds no
      // second entry.
      const post = chats.message(id);
      if (post?.chatId === chat.id) post.views = { ...post.views, [user.id]: new Date().toISOString() };
    }
    return { trackingAvailable: true };
  });
}

const NAMED_KINDS = ['file', 'music', 'audio'];

/** What one reads in a message: its text, its poll's question, the names of its files and the words of recordings. */
function textsOf(service: Service, { body, pollId, attachments }: MessageRow): string[] {
  // The order of the returned list decides which text search shows: body, poll question, file
  // names, then recordings. Names of other attachment kinds are not searched.
  const names = attachments.filter(({ kind }) => NAMED_KINDS.includes(kind)).map(({ name }) => name);
  const spoken = attachments.map(({ transcription }) => transcription?.text);
  return [body, polls(service).get(pollId ?? 0)?.question, ...names, ...spoken].filter((text) => text !== undefined);
}

/** Who may see the readers of a message: all members of a group, but only the author in a private chat. */
function requireAudience(service: Service, user: UserRow, messageId: unknown): MessageRow {
  const { message, chat, member } = requireMessage(service, user, messageId);
  // A group asks for membership, so someone who can merely read it is refused. In other chats
  // managers pass as well as the sender.
  const allowed = chat.type === 'group' ? member : message.senderId === user.id || isManager(member);
  if (!allowed) throw forbidden('Это видит только автор сообщения');
  return message;
}
