/*
 * Answers one route that pages through the media or links of a chat. The history is walked from
 * its newest message back, and itemsOf turns each visible message into no, one or several items of
 * the wanted kind. The cursor is a message id, and the next page takes only messages with smaller
 * ids.
 */
import { isVisible, requireReadable } from './access.ts';
import { badRequest } from '../http/api-error.ts';
import { readCount, readId, readText } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';

/**
 * The keys are the values that the query accepts, and the lists name the attachment kinds shown
 * for them. The links entry is empty because links come from the message text, but its key must
 * exist to pass the check in the route.
 */
const KINDS: Record<string, string[]> = {
  photo: ['photo'],
  video: ['video', 'round'],
  music: ['music', 'audio'],
  voice: ['voice'],
  file: ['file'],
  links: [],
};
const LINK = /https?:\/\/\S+/;

/** The media of a chat by kind, newest first. A page always contains whole messages, so albums stay together. */
export function registerChatGallery(service: Service): void {
  service.route('GET /chats/:chatId/media', ({ user, params, query }) => {
    const chat = requireReadable(service, user, params.chatId);
    const kind = readText(query.kind);
    // Object.hasOwn also refuses inherited names such as "toString", which a plain lookup would
    // find.
    if (!Object.hasOwn(KINDS, kind)) throw badRequest('Неверный вид медиа');
    const before = readId(query.cursor) ?? Number.MAX_SAFE_INTEGER;
    const limit = readCount(query.limit, 36, 200);

    const items = [];
    const history = service.chats.history(chat.id);
    for (let index = history.length - 1; index >= 0; index -= 1) {
      const message = history[index];
      if (!message || message.id >= before || !isVisible(message, user)) continue;
      // The limit is tested only between messages. With a limit of 36, a page of 35 items still
      // takes a whole album of 10 and ends at 45. The cursor is returned as soon as one more
      // visible message exists, even if that message has no item of this kind, so the next page
      // can be empty.
      if (items.length >= limit) return { items, nextCursor: items.at(-1)?.messageId };
      items.push(...itemsOf(service, message, kind));
    }
    return { items };
  });
}

function itemsOf(service: Service, message: MessageRow, kind: string) {
  const author = service.users.get(message.asChannel ? 0 : (message.senderId ?? 0));
  const common = {
    messageId: message.id,
    chatId: message.chatId,
    createdAt: message.createdAt,
    ...(author && { sender: { username: author.username, login: author.login } }),
  };
  // A message gives at most one link item, for the first link in its text.
  if (kind === 'links') {
    const url = LINK.exec(message.body)?.[0];
    return url ? [{ ...common, id: message.id, kind, url, name: url, body: message.body }] : [];
  }
  // The index counts after the filter, so for message 50 the first matching attachment without an
  // id of its own becomes "50-0".
  return message.attachments
    .filter((attachment) => KINDS[kind]?.includes(attachment.kind))
    .map(({ attachmentId, kind: own, url, name, size, mime, meta }, index) => {
      // Bots send files that were never uploaded here.
      const id = attachmentId ?? `${message.id}-${index}`;
      return { ...common, id, kind: own, url, name, size, mime, meta };
    });
}
