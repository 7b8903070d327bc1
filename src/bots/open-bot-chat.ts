import { emitAppEvent } from '../core/events';
import { botToPublicPreview } from '../core/records/public-preview';
import { findChat, useChatStore } from '../core/stores/chat-store';
import type { Bot } from './bots-api';

/** Opens the chat with a bot, and adds the chat to the list if it is missing there. */
export function openBotChat({ id, chatId, name, username, avatarUrl, isPrivate, enabled }: Bot): void {
  if (!chatId) return;
  if (!findChat(chatId)) {
    const visibility = isPrivate ? 'private' : 'public';
    const preview = botToPublicPreview({ chatId, botId: id, name, username, avatar: avatarUrl, visibility, enabled });
    if (preview) useChatStore.getState().upsertChat(preview);
  }
  emitAppEvent('chat-open-id', { chatId });
}
