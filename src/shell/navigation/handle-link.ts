/** Links that lead into the app. They come from other screens, from the phone and from the page's address. */

import { getChat } from '../../core/api/chats-api';
import { findChatOfLogin, resolveHandle } from '../../core/api/people-api';
import { getPublicChannelMessagePreview, getPublicChatPreview } from '../../core/api/public-chats';
import type { Chat } from '../../core/records/chat';
import { publicPreviewToChat } from '../../core/records/public-preview';
import { decodePathPart } from '../../core/text/safe-path';
import { type ChannelTarget, parseChannelLink } from '../../message/text/links';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { navigateToMessage, patchShell } from '../shell-state';
import { loadToOpen, noneIfRefused } from './load-chat';
import { openChat } from './open-chat';
import { openRecord } from './open-public-chat';

/** Opens links such as "https://…/c/news/305", "talchat://chat/17" or "talchat://u/anna". Ignores other links. */
export async function handleLink(address: string): Promise<void> {
  const channel = parseChannelLink(address);
  if (channel) return openChannelLink(channel);
  // Chrome before 130 finds no host in such an address, so it is read as a text.
  const [, place, path = ''] = /^talchat:\/\/(chat|u)\/([^?#]+)/i.exec(address) ?? [];
  const name = decodePathPart(path);
  if (place === 'chat') openChat(name);
  if (place === 'u') await openChatOfLogin(name);
}

async function openChannelLink(target: ChannelTarget): Promise<void> {
  try {
    const chat = await loadToOpen(
      async () => (await loadOwnChannel(target.handle).catch(noneIfRefused)) ?? loadOpenChannel(target),
    );
    if (!chat) throw new Error('Чат не найден');
    openRecord(chat);
    if (target.messageId) patchShell({ messageNavigation: navigateToMessage(chat.id, target.messageId) });
  } catch {
    showInAppToast({
      id: 'channel-message-link-error',
      title: 'Таво.Чат',
      body: 'Не удалось открыть сообщение по ссылке',
      tone: 'error',
    });
  }
}

async function loadOwnChannel(handle: string): Promise<Chat | null> {
  const { resolved, chat } = await resolveHandle(handle);
  const own = resolved?.chatId ? await getChat(resolved.chatId) : chat;
  return own?.isMember === false ? null : own;
}

async function loadOpenChannel({ handle, messageId }: ChannelTarget): Promise<Chat | null> {
  if (!messageId) return publicPreviewToChat(await getPublicChatPreview(handle));
  const { chat, canOpen } = await getPublicChannelMessagePreview(handle, messageId);
  return canOpen ? publicPreviewToChat(chat) : null;
}

async function openChatOfLogin(login: string): Promise<void> {
  try {
    const chatId = await loadToOpen(() => findChatOfLogin(login));
    if (chatId) openChat(chatId);
  } catch {
    // Nobody has this login. The app stays where it is.
  }
}
