/** What the push worker tells the pages, as events of the app. */

import { emitAppEvent } from '../core/events';
import { goToPage } from '../core/page-address';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { safeAppPath } from '../core/text/safe-path';
import { requestOpenNotes } from '../notes/notes-target';
import { takeHandedOver } from './handed-over';
import { announceIncomingMessage } from './message-hint';
import { notificationCommentPostId, reminderTargetOf } from './notification-links';
import type { WorkerMessage } from './worker-protocol';

/**
 * Routes one worker message by its type, to a function of the app or to an app event. The user id
 * is read when the message arrives, not when the page loaded.
 */
export function handleWorkerMessage(message: WorkerMessage): void {
  switch (message.type) {
    case 'chat-message-hint':
      return announceIncomingMessage({ ...message }, getSignedInUserId());
    case 'chat-push-shown':
      // A shown push also announces its message, as a plain hint does, before listeners learn that
      // it was shown.
      announceIncomingMessage({ ...message }, getSignedInUserId());
      return void emitAppEvent('chat-push-shown', message);
    case 'chat-notif-click': {
      const { chatId, recipientId } = message;
      // Turns null into undefined, the form for a click that concerns no comments.
      const parentMessageId = notificationCommentPostId({ ...message }) ?? undefined;
      // A click without a chat is ignored.
      if (chatId) emitAppEvent('chat-notif-click', { chatId, parentMessageId, recipientId });
      return;
    }
    case 'chat-open-page':
      // A path that `safeAppPath` does not accept leads to the start address '/m' instead.
      return goToPage(safeAppPath(message.url) ?? '/m');
    case 'chat-system-notification':
      return void emitAppEvent('chat-system-notification', { ...message.notice });
    case 'chat-emergency-alert':
      return void emitAppEvent('chat-emergency-alert', message.alert);
    case 'chat-emergency-cancel':
      // This event name is spelled unlike the others, and listeners must match it exactly.
      return void emitAppEvent('chatEmergencyCancelled', message.alert);
    case 'open-notes':
      return requestOpenNotes(reminderTargetOf({ ...message }));
  }
}

/** Carries out the button that was pressed on a notification while no page was open. */
export async function runPressedAction(): Promise<void> {
  // Resolves only when the handed-over action has been taken; a failure reaches the caller.
  await takeHandedOver('action');
}
