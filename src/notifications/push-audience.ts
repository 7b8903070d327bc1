/** Whom a push is for, and whether the user already sees its message. */

import { arePanesInSight } from '../calls/panes-in-sight';
import { useChatStore } from '../core/stores/chat-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { type PushData, pushText } from './push-content/push-data';

/** Whether a push is for an account of this device that is not in use. */
export function isForOtherAccount(data: PushData): boolean {
  const recipientId = pushText(data, 'recipientId');
  return Boolean(recipientId) && recipientId !== getSignedInUserId();
}

export const isFromUser = (data: PushData): boolean => pushText(data, 'senderId') === getSignedInUserId();

/** Whether the user is looking at this chat. */
export const isChatBeforeUser = (chatId: string): boolean =>
  Boolean(chatId) && chatId === useChatStore.getState().activeChatId && arePanesInSight();
