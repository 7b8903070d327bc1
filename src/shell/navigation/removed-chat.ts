import { uploadQueue } from '../../upload/upload-queue';
import { readShell } from '../shell-state';
import { closeChat } from './open-chat';

/** Leaves a chat that the user has deleted, with whatever was still being sent there. */
export function leaveRemovedChat(chatId: string): void {
  uploadQueue.cancelChat(chatId);
  if (readShell().activeChatId === chatId) closeChat();
}
