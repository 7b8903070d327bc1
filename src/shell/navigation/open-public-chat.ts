import { getPublicChatPreview } from '../../core/api/public-chats';
import type { Chat } from '../../core/records/chat';
import { publicPreviewToChat } from '../../core/records/public-preview';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { loadToOpen, takeChat } from './load-chat';
import { openChat, type OpenChatOptions } from './open-chat';

/** Puts a chat into the store and opens it. */
export function openRecord(chat: Chat, options?: OpenChatOptions): void {
  takeChat(chat);
  openChat(chat.id, options);
}

/** Opens a public channel from the feed. With `postId`, opens the comments of this post. */
export async function openFeedChannel(chatId: string, postId?: string): Promise<void> {
  try {
    const chat = publicPreviewToChat(await loadToOpen(() => getPublicChatPreview(chatId)));
    if (!chat) throw new Error('Чат не найден');
    openRecord(chat, { originRoute: 'feed', commentPostId: postId });
  } catch {
    showInAppToast({
      id: 'feed-channel-open-error',
      title: 'Таво.Чат',
      body: 'Не удалось открыть канал',
      tone: 'error',
    });
  }
}
