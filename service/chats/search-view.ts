/*
 * Shapes users, chats and bots into flat results for the search and for the list of official
 * accounts. Each builder derives the official flags from the handle, and an official account
 * counts as verified even without a mark of its own. The builders do not filter, so callers decide
 * what the viewer may see.
 */
import type { BotRow } from '../bots/bot-rows.ts';
import { isOfficialLogin } from '../people/official-accounts.ts';
import type { Service } from '../service.ts';
import type { ChatRow, UserRow } from '../state/records.ts';
import { personFor } from '../people/user-view.ts';

/** Users, chats and bots as search results. */
export function userHit(service: Service, viewer: UserRow | null, user: UserRow) {
  const official = isOfficialLogin(user.login);
  return {
    ...personFor(service, viewer, user),
    type: 'user',
    official,
    projectOfficial: official,
    verified: official || user.statuses.includes('verified'),
  };
}

export function chatHit({ id, type, title, login, avatar, visibility, verified }: ChatRow) {
  const official = isOfficialLogin(login ?? '');
  return {
    id,
    type,
    name: title,
    handle: login,
    avatar,
    visibility,
    official,
    projectOfficial: official,
    verified: official || verified === true,
  };
}

export function botHit(service: Service, viewer: UserRow, bot: BotRow) {
  const official = isOfficialLogin(bot.username);
  // The viewer's chat with this bot, found through their memberships. The search relies on the
  // resulting chatId: if it is undefined, a private bot of someone else is left out.
  const own = service.chats
    .membershipsOf(viewer.id)
    .map(({ chatId }) => service.chats.chat(chatId))
    .find((chat) => chat?.type === 'bot' && chat.botId === bot.id);
  return {
    id: bot.id,
    type: 'bot',
    username: bot.name,
    login: bot.username,
    avatar: bot.avatarUrl,
    chatId: own?.id,
    visibility: bot.visibility,
    enabled: bot.enabled,
    ownerAccess: bot.ownerId === viewer.id,
    official,
    projectOfficial: official,
    verified: official,
  };
}
