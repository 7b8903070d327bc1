/** Records of chats that the user has not joined, for the chat list and the conversation. */

import type { Chat } from './chat';
import { transformChat } from './transform-chat';
import type { SearchEntry } from './user';

/** A public group or channel, as the service describes it to visitors. */
export interface PublicChat {
  id: number | string;
  type: 'group' | 'channel';
  title: string;
  description?: string;
  login?: string;
  handle?: string;
  avatar?: string;
  verified?: boolean;
  official?: boolean;
  visibility?: 'public' | 'private';
  isMember?: boolean;
  myRole?: string;
  commentsEnabled?: boolean;
  memberCount?: number;
  /** Whether the request had a valid session. Without one, the membership is unknown. */
  viewerAuthenticated?: boolean;
}

export function publicPreviewToChat(preview: PublicChat): Chat | null {
  const { handle, login, avatar, ...shared } = preview;
  const isMember = preview.isMember === true;
  const chat = transformChat({ ...shared, login: login || handle, avatarUrl: avatar, publicPreview: !isMember });
  if (!chat) return null;
  return {
    ...chat,
    messages: [],
    isMember,
    publicPreview: !isMember,
    openHandle: handle || login || String(preview.id),
    preview: preview.description || (preview.type === 'channel' ? 'Открытый канал' : 'Открытая группа'),
  };
}

interface BotPreview {
  chatId: string;
  botId?: string;
  name: string;
  username: string;
  avatar?: string;
  visibility?: 'public' | 'private';
  enabled?: boolean;
}

/** A bot that the user has not started yet. */
export function botToPublicPreview(bot: BotPreview): Chat | null {
  const { chatId, botId, name, username, avatar, visibility = 'public', enabled = true } = bot;
  const chat = transformChat({
    id: chatId,
    type: 'bot',
    title: name,
    avatarUrl: avatar,
    visibility,
    isMember: false,
    publicPreview: true,
    bot: { id: botId, name, username, enabled },
  });
  if (!chat) return null;
  return {
    ...chat,
    botEntityId: botId,
    messages: [],
    publicPreview: true,
    isMember: false,
    openHandle: username,
    preview: 'Бот ещё не запущен',
  };
}

/** A group or channel from the search results. Null for people and bots. */
export function searchChatToPublicPreview(entry: SearchEntry): Chat | null {
  if (!entry.chatId || (entry.kind !== 'group' && entry.kind !== 'channel')) return null;
  return publicPreviewToChat({
    id: Number(entry.chatId),
    type: entry.kind,
    title: entry.name,
    login: entry.username,
    handle: entry.username,
    avatar: entry.avatar,
    verified: entry.verified,
    official: entry.official,
    visibility: entry.visibility ?? (entry.privateAccess ? 'private' : 'public'),
    isMember: false,
  });
}
