/** Whom a push is for, and whether they see already what it tells of. */

import { isUserLooking } from '../auth/lock/user-looking';
import { useChatStore } from '../core/stores/chat-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { type PushData, pushText } from './push-data';

/** Whether a push is for another account of this device than the one in use. */
export function isForOtherAccount(data: PushData): boolean {
  const recipientId = pushText(data, 'recipientId');
  return Boolean(recipientId) && recipientId !== getSignedInUserId();
}

export const isFromUser = (data: PushData): boolean => pushText(data, 'senderId') === getSignedInUserId();

/** Whether the user is looking at this chat. */
export const isChatBeforeUser = (chatId: string): boolean =>
  Boolean(chatId) && chatId === useChatStore.getState().activeChatId && isUserLooking();
