/** The bots of the signed-in user. Their tokens stay in the open page: they are neither stored nor logged. */

import { apiClient } from '../core/api/api-client';
import { required } from '../core/api/reply-body';
import { READ_LATEST, SAVE_LIMIT_MS } from '../core/api/save-over';
import type { BotCommand } from '../core/records/chat';
import { asRecord, listIn, recordsOf, toText } from '../core/text/values';

export interface Bot {
  id: string;
  /** Display name. */
  name: string;
  /** The login. It identifies the bot in every request. */
  username: string;
  description: string;
  avatarUrl?: string;
  /** Whether it takes messages and commands. */
  enabled: boolean;
  /** A private bot can only be started with an invitation. */
  isPrivate: boolean;
  /** The owner's own chat with it. */
  chatId?: string;
  webhookUrl: string;
  /** Present only right after the service has created the token. */
  token?: string;
}

interface BotChanges {
  name?: string;
  /** An empty text removes the description. */
  description?: string;
  avatarUrl?: string;
  privateAccess?: boolean;
}

export async function listBots(signal?: AbortSignal): Promise<Bot[]> {
  const { data } = await apiClient.get('/bots', { signal });
  return recordsOf(listIn(data, 'bots')).map(readBot);
}

/** Reads the bot again. Fails when it no longer exists. */
export async function getBot(username: string): Promise<Bot> {
  const bot = (await listBots()).find((one) => one.username === username);
  if (!bot) throw new Error('Бот не найден');
  return bot;
}

export async function createBot(bot: { name: string; username: string; description: string }): Promise<Bot> {
  const { name, username, description } = bot;
  const { data } = await apiClient.post('/bots', { name, username, ...(description && { description }) });
  const reply = asRecord(data);
  return { ...readBot(asRecord(reply.bot)), token: toText(reply.token) };
}

/** Resolves with the changed bot. */
export async function updateBot(username: string, changes: BotChanges): Promise<Bot> {
  const { data } = await apiClient.patch(botPath(username), changes);
  return readBot(asRecord(asRecord(data).bot ?? data));
}

export async function setBotEnabled(username: string, enabled: boolean): Promise<void> {
  await apiClient.post(botPath(username, 'enabled'), { enabled });
}

export async function deleteBot(username: string): Promise<void> {
  await apiClient.delete(botPath(username));
}

/** Gives the bot a new token; the old one stops working at once. */
export async function regenerateBotToken(username: string): Promise<string> {
  const { data } = await apiClient.post(botPath(username, 'token'));
  const token = toText(asRecord(data).token ?? data);
  if (!token) throw new Error('Сервер не прислал новый токен');
  return token;
}

/**
 * Sets the address that receives the bot's messages. An empty address removes it. An empty secret keeps the old one.
 */
export async function setBotWebhook(username: string, webhookUrl: string, secret: string): Promise<void> {
  await apiClient.post(botPath(username, 'webhook'), { webhookUrl, ...(secret && { secret }) });
}

export async function getBotCommands(username: string, signal?: AbortSignal): Promise<BotCommand[]> {
  const { data } = await apiClient.get(botPath(username, 'commands'), { ...READ_LATEST, signal });
  return required(readCommands(data));
}

/** Replaces the whole list. Resolves with the saved list. */
export async function setBotCommands(username: string, commands: readonly BotCommand[]): Promise<BotCommand[]> {
  const { data } = await apiClient.put(botPath(username, 'commands'), { commands }, { timeout: SAVE_LIMIT_MS });
  return readCommands(data) ?? [...commands];
}

function readBot(record: Record<string, unknown>): Bot {
  return {
    id: toText(record.id) ?? '',
    name: toText(record.name) ?? '',
    username: toText(record.username) ?? '',
    description: toText(record.description) ?? '',
    avatarUrl: toText(record.avatarUrl) || undefined,
    enabled: record.enabled === true,
    isPrivate: record.visibility === 'private',
    chatId: toText(record.chatId) || undefined,
    webhookUrl: toText(record.webhookUrl) ?? '',
    token: toText(record.token) || undefined,
  };
}

function readCommands(data: unknown): BotCommand[] | undefined {
  const commands = listIn(data, 'commands');
  if (!commands) return undefined;
  return recordsOf(commands).map(({ command, description }) => ({
    command: toText(command) ?? '',
    description: toText(description) ?? '',
  }));
}

const botPath = (username: string, part?: string): string =>
  ['/bots', encodeURIComponent(username), part].filter((piece) => piece !== undefined).join('/');
