/** What a push means to an open page, whichever way it has come. */

import { emitAppEvent } from '../core/events';
import { isUserLooking } from '../auth/lock/user-looking';
import { useChatStore } from '../core/stores/chat-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { announceIncomingMessage } from './message-hint';
import { hasMessageType, type PushData, pushedAlertId, pushKindOf, type PushMessage, pushText } from './push-data';
import { pushedAlertOf } from './push-records';

/** Lets the page act on a push. True when the user needs no notice of it any more. */
export function takeReceivedPush({ data, notification }: PushMessage): boolean {
  announceIncomingMessage(data, getSignedInUserId());
  switch (pushKindOf(data, false)) {
    case 'emergency-alert':
      emitAppEvent('chat-emergency-alert', pushedAlertOf(data, notification));
      return true;
    case 'emergency-cancel':
      emitAppEvent('chatEmergencyCancelled', { id: pushedAlertId(data) });
      return true;
    case 'location-request':
      return true; // Only phones answer it.
    default:
      return isBeforeUser(data);
  }
}

/** Whether the push is for another account of this device than the one in use. */
export function isForOtherAccount(data: PushData): boolean {
  const recipientId = pushText(data, 'recipientId');
  return Boolean(recipientId) && recipientId !== getSignedInUserId();
}

export const isFromUser = (data: PushData): boolean => pushText(data, 'senderId') === getSignedInUserId();

/** Whether the user is looking at this chat. */
export const isChatBeforeUser = (chatId: string): boolean =>
  Boolean(chatId) && chatId === useChatStore.getState().activeChatId && isUserLooking();

const isBeforeUser = (data: PushData): boolean =>
  isChatBeforeUser(pushText(data, 'chatId')) && hasMessageType(data) && !isForOtherAccount(data);
