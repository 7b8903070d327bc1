import { uploadQueue } from '../../upload/upload-queue';
import { readShell } from '../shell-state';
import { closeChat } from './open-chat';

/** Leaves a chat that the user has deleted, and cancels its uploads. */
export function leaveRemovedChat(chatId: string): void {
  uploadQueue.cancelChat(chatId);
  if (readShell().activeChatId === chatId) closeChat();
}
