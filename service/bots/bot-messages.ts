/*
 * Connects chats and bots in both directions: messages and button presses go to the bots, and a
 * bot's server can post into a chat. The posting route has no user session, so the token in the
 * path selects the bot through `findByToken`, and the bot's membership decides where it may write.
 * `readKeyboard` reduces incoming buttons to known fields, and the press route later accepts only
 * data that a stored keyboard offers.
 */
import { isManager, requireMessage } from '../chats/access.ts';
import { askBots, pressButton } from './bot-answers.ts';
import { type BotRow, bots } from './bot-rows.ts';
import { publishMessage } from '../messages/publish-message.ts';
import { ApiError, badRequest, forbidden, notFound } from '../http/api-error.ts';
import { readAttachments } from '../messages/read-attachments.ts';
import { isRecord, readId, readText, readWritten } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { MessageRow } from '../state/records.ts';
import { messageFor } from '../messages/message-view.ts';
import { tokenDigest } from './bots.ts';

const MAX_BODY = 100_000;

type Keyboard = NonNullable<MessageRow['inlineKeyboard']>;

/** Messages from users to bots, and from the bots' servers to chats. */
export function registerBotMessages(service: Service): void {
  service.messageHandlers.push((message) => askBots(service, message));

  service.route('POST /messages/:messageId/buttons', ({ user, params, body }) => {
    const { message, member } = requireMessage(service, user, params.messageId);
    const bot = bots(service).get(message.senderBotId ?? 0);
    const data = readText(body.data, 1000);
    const buttons = message.inlineKeyboard?.flat() ?? [];
    if (!member) throw forbidden('Сначала вступите в этот чат');
    if (!bot?.enabled) throw forbidden('Этот бот сейчас выключен');
    if (member.blocked) throw forbidden('Вы заблокировали этого бота');
    // For a bot without a webhook, `pressButton` turns the data into a command, "stop" into
    // "/stop". Without this test a member could send any command through a button that the message
    // never had.
    if (!buttons.some((button) => [button.callbackData, button.data].includes(data)))
      throw notFound('Такой кнопки нет');
    pressButton(service, bot, user, message, data);
    return {};
  });

  service.publicRoute('POST /bot/:token/sendMessage', ({ params, body }) => {
    const bot = findByToken(service, params.token ?? '');
    const chat = service.chats.chat(readId(body.chatId));
    const member = chat && service.chats.member(chat.id, bot.id, 'bot');
    // `member` is also undefined when there is no chat, so this test must come first to give a 404
    // and not a 403.
    if (!chat) throw notFound('Чат не найден');
    if (!member) throw forbidden('У бота нет доступа к этому чату');
    if (chat.type === 'channel' && !isManager(member)) throw forbidden('Сделайте бота администратором канала');
    // One member who has blocked the bot is enough to refuse the message for the whole chat.
    if (service.chats.membersOf(chat.id).some(({ blocked }) => blocked))
      throw forbidden('Бот заблокирован в этом чате');
    const text = readWritten(body.body ?? body.text, 'Сообщение', MAX_BODY).trim();
    const attachments = readAttachments(body.attachments);
    // The text is already trimmed, so spaces alone count as empty, but attachments may stand
    // without text.
    if (!text && !attachments.length) throw badRequest('Сообщение пустое');
    const replyTo = body.replyToId === undefined ? undefined : service.chats.message(readId(body.replyToId));
    // An unknown message has no `chatId` to match, so it gives the same 404 as a message from
    // another chat.
    if (body.replyToId !== undefined && replyTo?.chatId !== chat.id) throw notFound('Сообщение не найдено');
    // The thread and topic come from the message being answered, so the reply lands beside it.
    // Without `replyToId` both stay undefined.
    const message = publishMessage(service, {
      chatId: chat.id,
      senderBotId: bot.id,
      body: text,
      attachments,
      mediaGroupId: readText(body.mediaGroupId, 200) || undefined,
      inlineKeyboard: readKeyboard(body.inlineKeyboard ?? body.buttons),
      ...(replyTo && { replyTo: { id: replyTo.id } }),
      parentMessageId: replyTo?.parentMessageId,
      topicId: replyTo?.topicId,
    });
    return { message: messageFor(service, null, message), chat: { id: chat.id, type: chat.type, title: chat.title } };
  });
}

function findByToken(service: Service, token: string): BotRow {
  // The rows hold digests and not tokens, so the given token is digested before the comparison.
  const digest = tokenDigest(token);
  const bot = [...bots(service).values()].find((one) => one.tokenHash === digest);
  if (!bot) throw new ApiError(401, 'Неверный токен бота');
  if (!bot.enabled) throw forbidden('Этот бот сейчас выключен');
  return bot;
}

function readKeyboard(value: unknown): Keyboard | undefined {
  if (!Array.isArray(value)) return undefined;
  // A button outside a row becomes a row of its own, and rows left empty are dropped. One button
  // with text and data, followed by a row whose only button has no text, gives a keyboard of one
  // row.
  const rows = value.map((row) => (Array.isArray(row) ? row : [row]).filter(isRecord).flatMap(readButton));
  return rows.some((row) => row.length) ? rows.filter((row) => row.length) : undefined;
}

/**
 * Returns a list so that `flatMap` drops an unusable button. A web URL wins over callback data; a
 * URL with another scheme is ignored, and the button then needs data to survive. The three
 * accepted names for the data are stored as `callbackData`.
 */
function readButton(button: Record<string, unknown>): Keyboard[number] {
  const text = readText(button.text, 100);
  const url = readText(button.url, 2000);
  const callbackData = readText(button.callbackData ?? button.data ?? button.action, 1000);
  if (!text) return [];
  if (/^https?:\/\//i.test(url)) return [{ text, url }];
  return callbackData ? [{ text, callbackData }] : [];
}
