/** Passes messages of the push worker on as events of the app. */

import { emitAppEvent } from '../../core/events';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { safeAppPath } from '../../core/text/safe-path';
import { requestOpenNotes } from '../../notes/notes-target';
import { cancelAlert } from '../emergency/alert-slot';
import { raiseAlert } from '../emergency/raise-alert';
import { isForOtherAccount } from '../push-audience';
import { takeHandedOver } from '../push-content/handed-over';
import { notifiedMessageOf, reminderTargetOf } from '../push-content/notification-links';
import type { PressedNotification, WorkerMessage } from '../push-content/worker-protocol';
import { runInteractivePush } from './interactive-notifications';
import { announceIncomingMessage } from './message-hint';
import { openNoticeTarget, showPushedNotice } from './open-notice';

export function handleWorkerMessage(message: WorkerMessage): void {
  switch (message.type) {
    case 'chat-message-hint':
      return announceIncomingMessage({ ...message }, getSignedInUserId());
    case 'chat-push-shown':
      announceIncomingMessage({ ...message }, getSignedInUserId());
      return void emitAppEvent('chat-push-shown', message);
    case 'chat-notif-click': {
      const { chatId, recipientId } = message;
      if (chatId) emitAppEvent('chat-notif-click', { chatId, ...notifiedMessageOf({ ...message }), recipientId });
      return;
    }
    case 'chat-open-page':
      return openNoticeTarget(safeAppPath(message.url) ?? '/m');
    case 'chat-system-notification':
      return showPushedNotice(message.notice);
    case 'chat-emergency-alert':
      return void raiseAlert(message.alert);
    case 'chat-emergency-cancel':
      return cancelAlert(message.alert);
    case 'open-notes':
      return requestOpenNotes(reminderTargetOf({ ...message }));
    case 'interactive-notification-action':
      return runAction(message);
  }
}

/** Runs the action of a notification button that was pressed while no page was open. */
export async function runPressedAction(): Promise<void> {
  const text = await takeHandedOver('action');
  if (text) runAction(JSON.parse(text) as PressedNotification);
}

function runAction({ actionId, data, title, body }: PressedNotification): void {
  // A press must not act in the name of another user than the one who received the push.
  if (!isForOtherAccount(data)) runInteractivePush(data, { title, body }, actionId);
}
