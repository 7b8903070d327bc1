/*
 * Serves groups and channels to readers with or without a session, and records which channel posts
 * were submitted for search. The three reading routes pass through requireChat, which resolves the
 * path value and checks access before anything is built. The submission route needs a signed-in
 * user and uses requireMessage instead.
 */
import { isOpen, isVisible, mayRead, requireMessage } from './access.ts';
import { findByHandleOrId } from './joining.ts';
import { pageAround, pageBefore } from '../messages/pages.ts';
import { forbidden, notFound } from '../http/api-error.ts';
import { readId } from '../http/read.ts';
import type { PublicCall, Service } from '../service.ts';
import { messageFor } from '../messages/message-view.ts';
import { publicChatFor } from './public-chat-view.ts';

/** Public groups and channels, which also visitors without a session can read. */
export function registerPublicChats(service: Service): void {
  const requireChat = ({ viewer, params, reply }: PublicCall) => {
    // Set before the checks, so that the 404 carries the header too. The answer depends on the
    // viewer and must not be stored by caches.
    void reply.header('Cache-Control', 'no-store');
    const owner = findByHandleOrId(service, params.handleOrId ?? '', 'chat');
    const chat = owner?.kind === 'chat' ? service.chats.chat(owner.id) : undefined;
    const shared = chat?.type === 'group' || chat?.type === 'channel';
    // A missing chat, another type of chat and an unreadable one get the same answer, so the
    // caller can't tell them apart.
    if (!chat || !shared || !mayRead(service, viewer, chat)) throw notFound('Чат не найден или закрыт');
    return chat;
  };

  service.publicRoute('GET /public/chats/:handleOrId', (call) => ({
    chat: publicChatFor(service, call.viewer, requireChat(call)),
  }));

  service.publicRoute('GET /public/chats/:handleOrId/messages', (call) => {
    const { viewer, query } = call;
    const chat = requireChat(call);
    const history = service.chats.history(chat.id);
    const aroundId = readId(query.around);
    // Without a usable id in `around`, the page is taken by pageBefore. A page that can't be built
    // becomes a 404.
    const page = aroundId ? pageAround(history, viewer, aroundId, query) : pageBefore(history, viewer, query);
    if (!page) throw notFound('Сообщение не найдено');
    return {
      chat: publicChatFor(service, viewer, chat),
      messages: page.messages.map((message) => messageFor(service, viewer, message)),
      prevCursor: page.prevCursor,
    };
  });

  service.publicRoute('GET /public/chats/:handleOrId/messages/:messageId', (call) => {
    const { viewer, params } = call;
    const chat = requireChat(call);
    const message = service.chats.message(readId(params.messageId));
    // Messages are looked up by id across chats, so the chat must be compared. Otherwise a
    // readable chat in the path would give access to messages of another one. A missing message
    // fails the same comparison, because undefined never equals an id.
    if (message?.chatId !== chat.id || !isVisible(message, viewer)) throw notFound('Сообщение не найдено');
    return {
      chat: publicChatFor(service, viewer, chat),
      message: messageFor(service, viewer, message),
      canOpen: true,
      robots: chat.visibility === 'public' ? 'index, follow' : 'noindex, nofollow',
    };
  });

  // The real service would report the address to a search engine. This one only stores the choice.
  service.route('POST /messages/:messageId/search-index', ({ user, params }) => {
    const { message, chat, member } = requireMessage(service, user, params.messageId);
    // Comments carry a parentMessageId and are excluded, as are posts of closed channels.
    const offered = chat.type === 'channel' && isOpen(chat) && !message.parentMessageId;
    if (!offered || member?.role !== 'owner') throw forbidden('В поиск попадают публикации открытых каналов');
    const submitted = service.state.table<number, string>('searchIndex');
    const duplicate = submitted.has(message.id);
    // A repeated request keeps the time of the first one and reports `duplicate: true`.
    if (!duplicate) submitted.set(message.id, new Date().toISOString());
    return { duplicate };
  });
}
