import type { Service } from '../service.ts';
import type { MessageRow, UserRow } from '../state/records.ts';
import { BOT_SCRIPTS, type BotAnswer, type BotRequest } from './bot-scripts.ts';
import { callWebhook, messageUpdate, pressUpdate } from './bot-webhook.ts';
import { type BotRow, bots } from './bot-rows.ts';
import { storeMessage } from '../messages/store-message.ts';

/** Bots wait a moment, so that the answer cannot arrive before the question. */
const THINKING_MS = 300;

/** Passes a message to the bots that it is meant for. In a bot's own chat, every message is. */
export function askBots(service: Service, message: MessageRow): void {
  const user = service.users.get(message.senderId ?? 0);
  const chat = service.chats.chat(message.chatId);
  if (!user || !chat) return;
  for (const member of service.chats.membersOf(chat.id)) {
    const bot = member.type === 'bot' ? bots(service).get(member.userId) : undefined;
    if (!bot?.enabled || !(chat.type === 'bot' || isAddressed(service, bot, message))) continue;
    if (bot.webhookUrl) void callWebhook(bot, messageUpdate(message));
    else answer(service, bot, message, readRequest(message.body, user));
  }
}

/** Handles the press of a button under a bot's message. */
export function pressButton(service: Service, bot: BotRow, user: UserRow, message: MessageRow, data: string): void {
  if (bot.webhookUrl) void callWebhook(bot, pressUpdate(message, data));
  else answer(service, bot, message, readRequest(`/${data}`, user));
}

/** In groups, a bot receives only commands, messages with its name, and answers to its own messages. */
function isAddressed(service: Service, { id, username }: BotRow, { body, replyTo }: MessageRow): boolean {
  const [, named] = /^\/\w+(?:@([\w.]+))?/.exec(body) ?? [body];
  if (body.startsWith('/')) return !named || named.toLowerCase() === username;
  const words = body.toLowerCase().split(/[^\w.@]+/);
  return words.includes(`@${username}`) || service.chats.message(replyTo?.id)?.senderBotId === id;
}

function readRequest(body: string, { username }: UserRow): BotRequest {
  const [, command, text] = /^\/(\w+)(?:@[\w.]+)?\s*(.*)$/s.exec(body) ?? [];
  return { command: command?.toLowerCase() ?? '', text: text ?? body, personName: username };
}

function answer(
  service: Service,
  bot: BotRow,
  { chatId, parentMessageId, topicId }: MessageRow,
  request: BotRequest,
): void {
  const answers = bot.script ? BOT_SCRIPTS[bot.script].answer(request) : introduce(bot, request);
  for (const [index, { body, keyboard, afterMs = 0 }] of answers.entries()) {
    const scheduledAt = new Date(Date.now() + THINKING_MS + afterMs + index).toISOString();
    storeMessage(service, {
      chatId,
      parentMessageId,
      topicId,
      senderBotId: bot.id,
      body,
      inlineKeyboard: keyboard,
      scheduledAt,
    });
  }
}

/** The answer of a bot that has no server yet: it can only introduce itself. */
function introduce({ name, description, commands }: BotRow, { command }: BotRequest): BotAnswer[] {
  if (command !== 'start') return [{ body: 'Я пока не умею отвечать: мой владелец ещё не подключил сервер.' }];
  const list = commands.map((one) => `/${one.command} — ${one.description}`).join('\n');
  return [{ body: [`Здравствуйте! Я ${name}.`, description, list].filter(Boolean).join('\n\n') }];
}
