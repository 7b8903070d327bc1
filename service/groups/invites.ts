/*
 * Lets managers list, create and revoke invite links, and lets users join through a link, a handle
 * or an id. The preview and the join by token both go through findInvite, so a revoked, expired or
 * used-up link looks the same as one that never existed. The handle routes at the end work without
 * an invite and leave its counter alone.
 */
import { requireManager } from '../chats/access.ts';
import { bots } from '../bots/bot-rows.ts';
import { createInvite, findInvite, type InviteRow, invitesOf } from './invite-rows.ts';
import { findByHandleOrId, join } from '../chats/joining.ts';
import { forbidden, notFound } from '../http/api-error.ts';
import { readId } from '../http/read.ts';
import { webOriginOf } from '../http/web-origin.ts';
import type { Service } from '../service.ts';
import type { ChatRow, UserRow } from '../state/records.ts';
import { chatFor } from '../chats/chat-view.ts';

const NO_INVITE = 'Приглашение не найдено или больше не действует';

/** Joining chats and bots by link, handle or id. */
export function registerInvites(service: Service): void {
  // Groups and channels accept invites from their managers. In another type of chat, the user must
  // also own the bot that the chat belongs to.
  const requireInviting = (user: UserRow, chatId: unknown): ChatRow => {
    const { chat } = requireManager(service, user, chatId);
    const ownBot = bots(service).get(chat.botId ?? 0)?.ownerId === user.id;
    if (chat.type !== 'group' && chat.type !== 'channel' && !ownBot) throw forbidden('Сюда приглашений нет');
    return chat;
  };
  // Leaves out the chat id and adds a full address built from the origin of the current request,
  // so the address is not stored with the link.
  const view = ({ chatId: _chatId, ...invite }: InviteRow, origin: string) => ({
    ...invite,
    url: `${origin}/invite/${invite.token}`,
  });

  service.route('GET /chats/:chatId/invites', ({ user, params, request }) => {
    const chat = requireInviting(user, params.chatId);
    return { invites: invitesOf(service, chat.id).map((invite) => view(invite, webOriginOf(request))) };
  });

  service.route('POST /chats/:chatId/invites', ({ user, params, request }) => {
    const chat = requireInviting(user, params.chatId);
    return { invite: view(createInvite(service, chat.id), webOriginOf(request)) };
  });

  service.route('DELETE /chats/:chatId/invites/:inviteId', ({ user, params }) => {
    const chat = requireInviting(user, params.chatId);
    // Searching only the links of this chat keeps a manager from revoking a link of another chat
    // by its id.
    const invite = invitesOf(service, chat.id).find((one) => one.id === readId(params.inviteId));
    if (!invite) throw notFound(NO_INVITE);
    // Revoking a link again keeps the first time.
    invite.revokedAt ??= new Date().toISOString();
    return {};
  });

  service.publicRoute('GET /invites/:token', ({ params }) => {
    const invite = findInvite(service, params.token ?? '');
    const chat = service.chats.chat(invite?.chatId);
    if (!chat) throw notFound(NO_INVITE);
    const bot = bots(service).get(chat.botId ?? 0);
    // A link to a bot's chat is previewed under the name and avatar of the bot, and without a
    // member count.
    const named = bot ? { name: bot.name, avatar: bot.avatarUrl } : { name: chat.title, avatar: chat.avatar };
    const memberCount = bot ? undefined : service.chats.memberCount(chat.id);
    return { invite: { ...named, type: chat.type, memberCount, chatId: chat.id } };
  });

  service.route('POST /invites/:token/join', ({ user, params }) => {
    const invite = findInvite(service, params.token ?? '');
    const chat = service.chats.chat(invite?.chatId);
    if (!invite || !chat) throw notFound(NO_INVITE);
    // Must be read before joining, because afterwards the user would count as a member. Someone
    // who already belongs to the chat can follow the link again without using it up: a usesCount
    // of 2 stays 2.
    const wasMember = service.chats.member(chat.id, user.id) !== undefined;
    // A link made in a bot's chat leads to the bot, not to that chat. This is why the answer below
    // takes its id from the result of join.
    const owner = chat.botId ? ({ kind: 'bot', id: chat.botId } as const) : ({ kind: 'chat', id: chat.id } as const);
    const joined = join(service, user, owner, true);
    if (!wasMember) invite.usesCount += 1;
    return { chat: { id: joined.id } };
  });

  // Registers POST /chats/:handleOrId/join and POST /bots/:handleOrId/join. The kind is also
  // passed to the lookup.
  for (const kind of ['chat', 'bot'] as const) {
    service.route(`POST /${kind}s/:handleOrId/join`, ({ user, params }) => {
      const chat = join(service, user, findByHandleOrId(service, params.handleOrId ?? '', kind));
      return { chat: chatFor(service, user, chat, { allMembers: true }) };
    });
  }
}
