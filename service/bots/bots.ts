/*
 * Registers the routes by which people manage their own bots. A route that names a bot goes
 * through `requireOwn`, then changes the row in place; changes to what others may see are followed
 * by `announce`, which informs the chats of the bot. Answers pass through `view`, which leaves out
 * the token hash and the webhook secret. A token in plain text leaves only in the answer to
 * creating a bot or renewing its token.
 */
import { createHash, randomBytes } from 'node:crypto';
import { announceChat, peopleIn } from '../chats/announce.ts';
import { type BotRow, bots, createBot, findBotChat, openBotChat } from './bot-rows.ts';
import { claimHandle, normalizeHandle } from '../people/claim-handle.ts';
import { badRequest, forbidden, notFound } from '../http/api-error.ts';
import { readAddress } from '../messages/read-attachments.ts';
import { isRecord, readText, readWritten, requireText } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { ChatRow, UserRow } from '../state/records.ts';

const MAX_NAME = 64;
const MAX_DESCRIPTION = 1000;
const MAX_COMMANDS = 100;

/** The bots of a user: their names, commands, servers and tokens. */
export function registerBots(service: Service): void {
  // An unknown name and someone else's bot are told apart: the first is not found, the second
  // forbidden. A missing name is looked up as an empty string.
  const requireOwn = (user: UserRow, username: string | undefined): BotRow => {
    const bot = [...bots(service).values()].find((one) => one.username === normalizeHandle(username ?? ''));
    if (!bot) throw notFound('Бот не найден');
    if (bot.ownerId !== user.id) throw forbidden('Это чужой бот');
    return bot;
  };
  const view = ({ id, name, username, description, avatarUrl, enabled, visibility, ownerId, webhookUrl }: BotRow) => {
    // This is the owner's own chat with the bot, whoever else uses it, and it is undefined if
    // there is none.
    const chatId = findBotChat(service, ownerId, id)?.id;
    return { id, name, username, description, avatarUrl, enabled, visibility, chatId, webhookUrl };
  };
  const announce = (bot: BotRow) => {
    for (const chat of chatsWith(service, bot)) announceChat(service, chat);
    return { bot: view(bot) };
  };

  service.route('GET /bots', ({ user }) => ({
    bots: [...bots(service).values()].filter((bot) => bot.ownerId === user.id).map(view),
  }));

  service.route('POST /bots', ({ user, body }) => {
    const bot = createBot(service, {
      ownerId: user.id,
      name: requireText(body.name, 'Введите имя бота', MAX_NAME),
      username: claimHandle(service, readText(body.username)),
      description: readWritten(body.description, 'Описание', MAX_DESCRIPTION).trim(),
    });
    // Must come before `view`, which looks up this chat to fill in `chatId`.
    announceChat(service, openBotChat(service, user.id, bot.id));
    return { bot: view(bot), token: renewToken(bot) };
  });

  service.route('PATCH /bots/:username', ({ user, params, body }) => {
    const bot = requireOwn(user, params.username);
    if (body.name !== undefined) bot.name = requireText(body.name, 'Введите имя бота', MAX_NAME);
    if (body.description !== undefined)
      bot.description = readWritten(body.description, 'Описание', MAX_DESCRIPTION).trim();
    if (body.avatarUrl !== undefined) bot.avatarUrl = readAddress(body.avatarUrl);
    // A value that isn't a boolean leaves the visibility as it was.
    if (typeof body.privateAccess === 'boolean') bot.visibility = body.privateAccess ? 'private' : 'public';
    return announce(bot);
  });

  service.route('DELETE /bots/:username', ({ user, params }) => {
    const bot = requireOwn(user, params.username);
    // The chats were collected in an array beforehand, so removing one doesn't disturb the loop. A
    // chat of the type "bot" goes as a whole, while groups and channels only lose the bot as a
    // member.
    for (const chat of chatsWith(service, bot)) {
      const member = service.chats.member(chat.id, bot.id, 'bot');
      if (chat.type === 'bot') {
        // Read before the removal, because the event has to reach the people who were in the chat.
        const people = peopleIn(service, chat.id);
        service.chats.removeChat(chat.id);
        service.hub.emitEach(people, 'chat:delete', () => ({ chatId: chat.id }));
      } else if (member) {
        service.chats.removeMember(member);
        announceChat(service, chat);
      }
    }
    bots(service).delete(bot.id);
    return {};
  });

  service.route('POST /bots/:username/enabled', ({ user, params, body }) => {
    const bot = requireOwn(user, params.username);
    // Only a real `true` switches the bot on; a missing value or the string "true" switches it
    // off.
    bot.enabled = body.enabled === true;
    return announce(bot);
  });

  service.route('POST /bots/:username/token', ({ user, params }) => ({
    token: renewToken(requireOwn(user, params.username)),
  }));

  service.route('POST /bots/:username/webhook', ({ user, params, body }) => {
    const bot = requireOwn(user, params.username);
    const address = readText(body.webhookUrl, 2000);
    if (address && !(URL.canParse(address) && /^https?:/i.test(address)))
      throw badRequest('Нужен адрес вида https://…');
    const secret = readText(body.secret, 500);
    // The range from "!" to "~" is printable ASCII without the space. The secret is sent as a
    // header value, where other characters could make the request fail.
    if (!/^[!-~]*$/.test(secret)) throw badRequest('Секрет: только латинские буквы, цифры и знаки');
    bot.webhookUrl = address || undefined;
    // If the field is absent, the stored secret stays, so the address can be changed alone. An
    // empty string removes it.
    if (typeof body.secret === 'string') bot.webhookSecret = secret || undefined;
    return {};
  });

  service.route('GET /bots/:username/commands', ({ user, params }) => ({
    commands: requireOwn(user, params.username).commands,
  }));

  service.route('PUT /bots/:username/commands', ({ user, params, body }) => {
    const bot = requireOwn(user, params.username);
    // Anything but an array empties the list. Entries that aren't records are dropped before the
    // limit is applied, so they don't use up places.
    const list = Array.isArray(body.commands) ? body.commands.filter(isRecord).slice(0, MAX_COMMANDS) : [];
    // The list is assigned only after all entries have passed, so one bad command leaves the old
    // list in place. "/Start" is stored as "start".
    bot.commands = list.map((entry) => {
      const command = readText(entry.command, 32).replace(/^\//, '').toLowerCase();
      if (!/^[a-z0-9_]+$/.test(command)) throw badRequest('Команда: латинские буквы, цифры и «_»');
      return { command, description: readText(entry.description, 200) };
    });
    announce(bot);
    return { commands: bot.commands };
  });
}

/** Only the hash is stored, so the token can be shown only once. */
export const tokenDigest = (token: string) => createHash('sha256').update(token).digest('hex');

/**
 * Overwrites the only hash of the row, so the former token stops matching at once. The 32 random
 * bytes become 43 characters that can stand in a URL path without escaping.
 */
function renewToken(bot: BotRow): string {
  const token = randomBytes(32).toString('base64url');
  bot.tokenHash = tokenDigest(token);
  return token;
}

/**
 * Goes through all chats of the service and also finds groups and channels in which the bot is a
 * member.
 */
const chatsWith = (service: Service, bot: BotRow): ChatRow[] =>
  [...service.chats.all()].filter((chat) => service.chats.member(chat.id, bot.id, 'bot'));
