/** Requests that change a chat, or what the signed-in user keeps about it. */

import { clearChatMessageCache } from '../cache/chat-cache';
import type { Chat } from '../records/chat';
import { isPlaceholderId } from '../records/chat-id';
import { useSettingsStore } from '../stores/settings-store';
import { isSwitchOn } from '../stores/switches';
import { blobToDataUrl } from '../../platform/browser/base64';
import { apiClient } from './api-client';
import { readChat, upToDate } from './chats-api';
import { invalidateMessagesCache } from './message-pages';
import { chatPath } from './paths';
import { confirmSender } from './sender';
import { socketApiRequest } from './socket-request';

/** Marks the chat read up to a message, or as a whole without one. Others see this only if the user allows it. */
export async function markRead(chatId: string, messageId?: string | null): Promise<void> {
  // Whoever returns may have changed this on another device. The answer that names the sender brings the settings, too.
  await confirmSender();
  // Until the settings are loaded, assume that the user does not allow it.
  const silent = !useSettingsStore.getState().settings || !isSwitchOn('readReceipts');
  const body = { messageId: messageId ? Number(messageId) : 0, silent };
  await socketApiRequest({ method: 'POST', path: chatPath(chatId, 'read'), body });
}

interface ChatFlags {
  privateAccess?: boolean;
  selfDestructSeconds?: number;
}

export async function updateChatFlags(chatId: string, flags: ChatFlags): Promise<Chat | null> {
  const { privateAccess, selfDestructSeconds } = flags;
  const visibility = privateAccess ? 'private' : 'public';
  const body = { visibility: privateAccess === undefined ? undefined : visibility, selfDestructSeconds };
  return upToDate(socketApiRequest({ method: 'PATCH', path: chatPath(chatId), body }).then(readChat));
}

export async function uploadChatAvatar(chatId: string, picture: Blob): Promise<Chat | null> {
  const dataUrl = await blobToDataUrl(picture);
  return upToDate(apiClient.post(chatPath(chatId, 'avatar'), { dataUrl }).then(({ data }) => readChat(data)));
}

/** Without a connection, the draft goes out at once by HTTP: the caller has just read what it replaces. */
export async function setChatDraftHttp(chatId: string, text: string, isWanted?: () => boolean): Promise<void> {
  await socketApiRequest({ ...draftRequest(chatId, text), isWanted, connectionWaitMs: 0 });
}

/** Saves the draft while the page is closing. It goes over the socket alone, because a dead line must replace nothing. */
export async function setChatDraftOnLeave(chatId: string, text: string): Promise<void> {
  await socketApiRequest({ ...draftRequest(chatId, text), fallbackToHttp: false });
}

const draftRequest = (chatId: string, text: string) => ({
  method: 'PUT',
  path: chatPath(chatId, 'draft'),
  body: { text },
});

const leftChats = new Set<string>();

/** Whether the user has deleted or left the chat on this page. */
export const isLeftHere = (chatId: string): boolean => leftChats.has(chatId);

/** Deletes the chat with its history and files for everybody. */
export async function deleteChat(chatId: string): Promise<void> {
  if (!isPlaceholderId(chatId)) await leaveBy(chatId, apiClient.delete(chatPath(chatId), DELETE_WITH_MEDIA));
}

export const leaveChat = (chatId: string, ownUserId: string): Promise<void> =>
  leaveBy(chatId, apiClient.delete(chatPath(chatId, 'members', ownUserId), OUTLIVE_PAGE));

async function leaveBy(chatId: string, request: Promise<unknown>): Promise<void> {
  leftChats.add(chatId);
  try {
    await request;
  } catch (error) {
    leftChats.delete(chatId);
    throw error;
  }
  await forgetMessages(chatId);
}

/** Deletes the whole history for everybody. */
export async function clearChatHistory(chatId: string): Promise<void> {
  if (isPlaceholderId(chatId)) return;
  await apiClient.delete(chatPath(chatId, 'messages'), DELETE_WITH_MEDIA);
}

export async function blockBotChat(chatId: string, blocked = true): Promise<void> {
  await socketApiRequest({ method: 'POST', path: chatPath(chatId, 'bot', 'block'), body: { blocked } });
}

/** The user has confirmed the question, and may close the page at once. */
const OUTLIVE_PAGE = { keepalive: true };

const DELETE_WITH_MEDIA = {
  ...OUTLIVE_PAGE,
  params: { cleanupMedia: '1', deleteMedia: '1' },
  data: { cleanupMedia: true, deleteMedia: true, deleteFromCloud: true },
};

async function forgetMessages(chatId: string): Promise<void> {
  invalidateMessagesCache(chatId);
  await clearChatMessageCache(chatId);
}
