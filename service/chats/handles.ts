/*
 * Turns a handle, or the digits of a chat id, into a short description of its owner, and lists the
 * accounts whose logins count as official. The lookup goes through findByHandleOrId, the owner's
 * kind selects one builder, and the route then adds the official flags. For a signed-in viewer who
 * already has a chat with that owner, the full chat record is sent along so that it can be opened
 * at once. An owner that may not be shown ends in the same 404 as an unknown login.
 */
import { mayRead } from './access.ts';
import { type BotRow, bots, findBotChat } from '../bots/bot-rows.ts';
import { findChatBetween } from './create-chat.ts';
import { findByHandleOrId } from './joining.ts';
import { isOfficialLogin } from '../people/official-accounts.ts';
import { notFound } from '../http/api-error.ts';
import type { Service } from '../service.ts';
import type { ChatRow, UserRow } from '../state/records.ts';
import { chatFor } from './chat-view.ts';
import { botHit, chatHit, userHit } from './search-view.ts';
import { personFor } from '../people/user-view.ts';

interface Resolved {
  kind: string;
  handle?: string;
  [field: string]: unknown;
}

/** Finds the owner of a handle, and lists the accounts of the service itself. */
export function registerHandles(service: Service): void {
  service.publicRoute('GET /handles/:handle', ({ viewer, params }) => {
    const owner = findByHandleOrId(service, params.handle ?? '', 'chat');
    // The owner has a single kind, so at most one of these three lookups yields a row. The others
    // stay false, which is why the parameters of ownChat are typed as Falsy.
    const user = owner?.kind === 'user' && service.users.get(owner.id);
    const bot = owner?.kind === 'bot' && bots(service).get(owner.id);
    const chat = owner?.kind === 'chat' && service.chats.chat(owner.id);

    const own = viewer ? ownChat(service, viewer, { user, bot, chat }) : undefined;
    // The order of the three doesn't matter, since at most one row is set. A chat can still give
    // undefined here, and then the 404 below hides whether it exists.
    const resolved =
      (user && resolvedUser(service, viewer, user)) ||
      (bot && resolvedBot(bot, own)) ||
      (chat && resolvedChat(service, viewer, chat));
    if (!resolved) throw notFound('Такого логина нет');

    const official = isOfficialLogin(resolved.handle ?? '');
    return {
      resolved: { ...resolved, login: resolved.handle, official, projectOfficial: official },
      ...(viewer && own && { chat: chatFor(service, viewer, own, { allMembers: true }) }),
    };
  });

  // Chats and bots must also be public to be listed, while an official login is enough for a user.
  service.route('GET /system/accounts', ({ user }) => ({
    users: [
      ...[...service.users.values()]
        .filter((one) => isOfficialLogin(one.login))
        .map((one) => userHit(service, user, one)),
      ...[...service.chats.all()]
        .filter((chat) => isOfficialLogin(chat.login ?? '') && chat.visibility === 'public')
        .map(chatHit),
      ...[...bots(service).values()]
        .filter((bot) => isOfficialLogin(bot.username) && bot.visibility === 'public')
        .map((bot) => botHit(service, user, bot)),
    ],
  }));
}

type Falsy<Row> = Row | false | undefined;

/** The chat to open directly, if the user is already a member. */
function ownChat(
  service: Service,
  viewer: UserRow,
  { user, bot, chat }: { user: Falsy<UserRow>; bot: Falsy<BotRow>; chat: Falsy<ChatRow> },
): ChatRow | undefined {
  if (user) return findChatBetween(service, 'private', viewer.id, user.id);
  if (bot) return findBotChat(service, viewer.id, bot.id);
  // Group and channel rows exist independently of the viewer, so membership has to be checked
  // before the row is returned.
  return chat && service.chats.member(chat.id, viewer.id) ? chat : undefined;
}

function resolvedUser(service: Service, viewer: UserRow | null, user: UserRow): Resolved {
  const { avatar } = personFor(service, viewer, user);
  return { kind: 'user', handle: user.login, name: user.username, avatar, userId: user.id };
}

function resolvedBot(bot: BotRow, own: ChatRow | undefined): Resolved {
  return {
    kind: 'bot',
    handle: bot.username,
    name: bot.name,
    avatar: bot.avatarUrl,
    botId: bot.id,
    chatId: own?.id,
    visibility: bot.visibility,
    enabled: bot.enabled,
    isMember: own !== undefined,
  };
}

/** About a private chat, others learn only that it exists. */
function resolvedChat(service: Service, viewer: UserRow | null, chat: ChatRow): Resolved | undefined {
  // Private and bot chats can be reached here by a numeric id. They are treated as not found.
  if (chat.type !== 'group' && chat.type !== 'channel') return undefined;
  const { type: kind, login: handle, visibility } = chat;
  // With a handle, the answer leaves out the title, avatar and id. Without one the chat was looked
  // up by its id, and undefined leads to a 404, so trying numbers reveals nothing about closed
  // chats.
  if (!mayRead(service, viewer, chat)) return handle ? { kind, handle, visibility, isMember: false } : undefined;
  const isMember = service.chats.member(chat.id, viewer?.id) !== undefined;
  return { kind, handle, name: chat.title, avatar: chat.avatar, chatId: chat.id, visibility, isMember };
}
