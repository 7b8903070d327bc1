/** How an open page reacts to a push, from the phone or from the browser. */

import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { cancelAlert } from '../emergency/alert-slot';
import { raiseAlert } from '../emergency/raise-alert';
import { isChatBeforeUser, isForOtherAccount } from '../push-audience';
import {
  hasMessageType,
  type PushData,
  pushedAlertId,
  pushKindOf,
  type PushMessage,
  pushText,
} from '../push-content/push-data';
import { pushedAlertOf } from '../push-content/push-records';
import { announceIncomingMessage } from './message-hint';

/** Lets the page react to a push. Returns true when the user needs no notification for it. */
export function takeReceivedPush({ data, notification }: PushMessage): boolean {
  announceIncomingMessage(data, getSignedInUserId());
  switch (pushKindOf(data, false)) {
    case 'emergency-alert':
      raiseAlert(pushedAlertOf(data, notification));
      return true;
    case 'emergency-cancel':
      cancelAlert({ id: pushedAlertId(data) });
      return true;
    case 'location-request':
      return true; // Only phones answer location requests.
    default:
      return isBeforeUser(data);
  }
}

const isBeforeUser = (data: PushData): boolean =>
  isChatBeforeUser(pushText(data, 'chatId')) && hasMessageType(data) && !isForOtherAccount(data);
