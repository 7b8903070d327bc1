import type { Service } from '../service.ts';
import type { ChatRow } from '../state/records.ts';
import type { BotScriptName } from './bot-scripts.ts';
import { createChat } from '../chats/create-chat.ts';

export interface BotCommand {
  command: string;
  description: string;
}

export interface BotRow {
  id: number;
  ownerId: number;
  /** Display name. */
  name: string;
  /** Handle, lower case, without "@". */
  username: string;
  description: string;
  avatarUrl?: string;
  enabled: boolean;
  visibility: 'public' | 'private';
  commands: BotCommand[];
  /** A bot that this service plays itself; see bot-scripts.ts. */
  script?: BotScriptName;
  webhookUrl?: string;
  webhookSecret?: string;
  /** Digest of the access token. */
  tokenHash?: string;
  createdAt: string;
}

export interface NewBot extends Partial<Omit<BotRow, 'id'>> {
  ownerId: number;
  name: string;
  username: string;
}

export const bots = (service: Service) => service.state.table<number, BotRow>('bots');

export function createBot(service: Service, bot: NewBot): BotRow {
  const row: BotRow = {
    description: '',
    enabled: true,
    visibility: 'public',
    commands: [],
    createdAt: new Date().toISOString(),
    ...bot,
    id: service.state.nextId('bot'),
  };
  bots(service).set(row.id, row);
  return row;
}

/** The chat that a person has with a bot, if they have ever started it. */
export const findBotChat = (service: Service, userId: number, botId: number): ChatRow | undefined =>
  service.chats
    .membershipsOf(userId)
    .map((member) => service.chats.chat(member.chatId))
    .find((chat) => chat?.botId === botId);

/** That chat, created when it is missing. */
export function openBotChat(service: Service, userId: number, botId: number): ChatRow {
  const members = [
    { userId, role: 'owner' as const },
    { userId: botId, type: 'bot' as const },
  ];
  return findBotChat(service, userId, botId) ?? createChat(service, { type: 'bot', botId, members });
}
