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
  /** The display name. */
  name: string;
  /** The handle in lower case, without "@". */
  username: string;
  description: string;
  avatarUrl?: string;
  enabled: boolean;
  visibility: 'public' | 'private';
  commands: BotCommand[];
  /** The script of a bot that this service runs itself; see bot-scripts.ts. */
  script?: BotScriptName;
  webhookUrl?: string;
  webhookSecret?: string;
  /** The hash of the access token. */
  tokenHash?: string;
  createdAt: string;
}

interface NewBot extends Partial<Omit<BotRow, 'id'>> {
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

/** The chat of a user with a bot. Undefined if the user has never started the bot. */
export const findBotChat = (service: Service, userId: number, botId: number): ChatRow | undefined =>
  service.chats
    .membershipsOf(userId)
    .map((member) => service.chats.chat(member.chatId))
    .find((chat) => chat?.botId === botId);

/** The chat of a user with a bot. Creates it if necessary. */
export function openBotChat(service: Service, userId: number, botId: number): ChatRow {
  const members = [
    { userId, role: 'owner' as const },
    { userId: botId, type: 'bot' as const },
  ];
  return findBotChat(service, userId, botId) ?? createChat(service, { type: 'bot', botId, members });
}
