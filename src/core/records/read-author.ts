/** Reads who wrote a message, which message it answers and which one it forwards. */

import { readWrittenText } from '../text/repair-encoding';
import { asRecord, firstOf, firstTruthyOf, isRecord, toText } from '../text/values';
import type { ForwardInfo, ReplyInfo } from './message';
import { readShownName } from '../text/shown-name';

type ServerRecord = Record<string, unknown>;

const BOT_NAME_KEYS = ['name', 'displayName', 'display_name', 'username'];
const AVATAR_KEYS = ['avatar', 'avatarUrl', 'avatar_url'];

const readBot = (message: ServerRecord): ServerRecord =>
  asRecord(firstOf(message, 'senderBot', 'sender_bot', 'botSender', 'bot_sender', 'bot'));

/** The bot that wrote the message. Undefined when a person wrote it. */
export function readSenderBotId(message: ServerRecord): string | undefined {
  // An explicit id field is tried before the nested bot record, and a bot that a message was sent
  // through counts as its writer too.
  const named = firstOf(
    message,
    'senderBotId',
    'sender_bot_id',
    'botSenderId',
    'bot_sender_id',
    'viaBotId',
    'via_bot_id',
  );
  const botId = toText(named ?? readBot(message).id);
  if (botId !== undefined) return botId;
  // Reached only when no id was found. The sender type is consulted only if neither marker gives a
  // value, because ?? keeps a marker that is present.
  const isMarked = firstOf(message, 'isBotMessage', 'is_bot_message');
  const isBot = isMarked ?? (message.senderType === 'bot' || message.sender_type === 'bot');
  // The fallback 'bot' keeps the result truthy, so that readAuthor still takes its bot branch: {
  // senderType: 'bot' } without any id gives 'bot'.
  return isBot ? (toText(firstOf(message, 'botId', 'bot_id')) ?? 'bot') : undefined;
}

/**
 * Chooses between bot and person by readSenderBotId, so a bot's name never comes from the sender
 * record. For a person, the name of the channel written for goes before the sender's own. An empty
 * name ends as undefined.
 */
export function readAuthor(message: ServerRecord): string | undefined {
  const name = readSenderBotId(message)
    ? (firstTruthyOf(readBot(message), ...BOT_NAME_KEYS) ??
      firstTruthyOf(message, 'senderBotName', 'sender_bot_name', 'botName', 'bot_name'))
    : asRecord(message.senderChannel).name ||
      (firstTruthyOf(asRecord(message.sender), 'name', 'username', 'login') ?? message.senderName);
  return readShownName(name) || undefined;
}

export function readAuthorAvatar(message: ServerRecord): string | undefined {
  const avatar =
    asRecord(message.senderChannel).avatar ||
    (firstTruthyOf(asRecord(message.sender), ...AVATAR_KEYS) ?? firstTruthyOf(readBot(message), ...AVATAR_KEYS));
  return toText(avatar);
}

/**
 * Only a record counts as a quote, so a bare id gives no reply. The quoted record goes through
 * readAuthor like a full message: with senderBot { id: 8, name: 'Бот' } the author is 'Бот'.
 */
export function readReply(message: ServerRecord): ReplyInfo | undefined {
  const quoted = firstOf(message, 'replyPreview', 'reply_preview', 'replyTo', 'reply_to', 'quotedMessage');
  if (!isRecord(quoted)) return undefined;
  return {
    id: toText(quoted.id) ?? '',
    text: readWrittenText(firstTruthyOf(quoted, 'body', 'text')) ?? '',
    author: readAuthor(quoted),
    kind: toText(quoted.kind),
    quote: readWrittenText(quoted.quote),
  };
}

export function readForward(message: ServerRecord): ForwardInfo | undefined {
  const source = firstOf(message, 'forwardedFrom', 'forwarded_from', 'forwardFrom', 'forward_from', 'forwarded');
  if (!isRecord(source)) return undefined;
  const bots = [asRecord(source.senderBot), asRecord(source.sender_bot)];
  // Goes bot by bot, trying all keys on senderBot before looking at sender_bot.
  const firstOfBots = (...keys: string[]) => bots.map((bot) => firstTruthyOf(bot, ...keys)).find(Boolean);

  const botId = toText(firstOf(source, 'senderBotId', 'sender_bot_id') ?? bots.map(({ id }) => id).find(Boolean));
  if (botId !== undefined) {
    const name = firstOfBots('name', 'username') ?? firstTruthyOf(source, 'name', 'username');
    const username = toText(firstOfBots('username', 'login'));
    return { id: botId, type: 'bot', name: readShownName(name) || `Бот ${botId}`, username };
  }
  const sender = asRecord(source.sender);
  // The id of the source itself comes last, as it is less specific than the sender's. With {
  // senderId: 4 } and no name, the result is named 'Пользователь 4'.
  const userId = toText(firstOf(source, 'senderId', 'sender_id') ?? sender.id ?? source.id);
  const name =
    firstTruthyOf(sender, 'username', 'login') ??
    firstOfBots('name', 'username') ??
    firstTruthyOf(source, 'username', 'login', 'name');
  const unknownName = userId ? `Пользователь ${userId}` : 'Неизвестно';
  return { id: userId, type: 'user', name: readShownName(name) || unknownName };
}
