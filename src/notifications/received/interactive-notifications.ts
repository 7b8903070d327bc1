/** Notifications with buttons and an answer field: keeps them in the history and runs their actions. */

import { emitAppEvent } from '../../core/events';
import { safeAppPath } from '../../core/text/safe-path';
import { firstTruthyOf, toNumber, toText } from '../../core/text/values';
import { requestOpenNotes } from '../../notes/notes-target';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { uncoverPanes } from '../../ui/layers/uncover-panes';
import { useNotifHistory } from '../notif-history';
import { requestNotificationAction } from '../notifications-api';
import {
  type InteractiveNotification,
  type InteractiveNotificationButton,
  parseInteractiveNotificationFromData,
  pressedAction,
} from '../push-content/interactive-block';
import { interactiveChatId } from '../push-content/interactive-links';
import { notifiedMessageOf, reminderTargetOf } from '../push-content/notification-links';
import { HIDDEN_TEXT, isHiddenText, type PushData } from '../push-content/push-data';
import { openNoticeTarget } from './open-notice';

export const ACTION_FAILED = 'Не удалось выполнить действие';

interface ShownTexts {
  title?: string;
  body?: string;
}

/** The pressed button. The answer field has none, so all fields are optional. */
export type NotificationAction = Partial<InteractiveNotificationButton>;

/** Keeps an interactive push in the history, without the text of a secret chat. Returns null for any other push. */
export function keepInteractivePush(data: PushData, shown: ShownTexts): InteractiveNotification | null {
  const block = parseInteractiveNotificationFromData(data);
  if (!block) return null;
  const isHidden = isHiddenText(data, shown.body || block.body || '');
  pushInteractiveNotification(
    isHidden ? { ...block, body: undefined } : block,
    isHidden ? { ...shown, body: HIDDEN_TEXT } : shown,
  );
  return block;
}

/**
 * Keeps an interactive push and runs the pressed action. Without an id it runs the action of the notification itself.
 * Returns false for any other push.
 */
export function runInteractivePush(data: PushData, shown: ShownTexts, actionId: string): boolean {
  const block = keepInteractivePush(data, shown);
  if (!block) return false;
  handleInteractiveNotificationAction(block, pressedAction(block, actionId)).catch(() => {
    // The notification has gone, but the history still has its buttons.
    const onPress = () => void openSettings('notif');
    const title = shown.title || block.title || 'Таво.Чат';
    showInAppToast({ title, body: ACTION_FAILED, tone: 'error', onPress });
  });
  return true;
}

function pushInteractiveNotification(block: InteractiveNotification, { title, body }: ShownTexts): void {
  useNotifHistory.getState().push({
    chatName: title || block.title || 'Таво.Чат',
    body: body || block.body || block.image?.alt || 'Интерактивное уведомление',
    chatId: toText(firstTruthyOf(block.extra, 'chat_id', 'chatId')) || (interactiveChatId(block, block.click) ?? ''),
    messageId: toNumber(firstTruthyOf(block.extra, 'message_id', 'messageId')) || undefined,
    interactive: block,
  });
}

/** Runs an action: sends a request or an answer, or opens a screen. Fails when the service refuses. */
export async function handleInteractiveNotificationAction(
  block: InteractiveNotification,
  action: NotificationAction | undefined = block.click,
  replyText = '',
): Promise<void> {
  const { input, extra, notificationId } = block;
  // Both names may be missing. Two missing names do not make the action a reply.
  const isReply = action?.action === 'send_reply' || (action?.action && action.action === input?.submitAction);

  if (action?.action === 'api_request' && action.endpoint) {
    await requestNotificationAction(action.method, action.endpoint, { ...extra, notificationId, buttonId: action.id });
    if (action.confirmation) confirm(block, action.confirmation);
  } else if (isReply && input?.endpoint) {
    await requestNotificationAction(input.method, input.endpoint, {
      ...extra,
      notificationId,
      [input.fieldName]: replyText,
    });
    confirm(block, 'Ответ отправлен');
  } else {
    navigate(block, action);
  }
}

const confirm = ({ title }: InteractiveNotification, body: string): void =>
  showInAppToast({ title: title || 'Таво.Чат', body, tone: 'success' });

function navigate(block: InteractiveNotification, action: NotificationAction = {}): void {
  const { extra } = block;
  const { screen, route = '' } = action;
  const chatId = interactiveChatId(block, action);
  const path = safeAppPath(route);
  if (chatId) {
    emitAppEvent('chat-notif-click', { chatId, ...notifiedMessageOf(extra) });
  } else if (screen === 'notes' || route.startsWith('/notes')) {
    requestOpenNotes(reminderTargetOf(extra));
  } else if (screen === 'settings' || route.startsWith('/settings')) {
    void openSettings(route.split(/[/?#]/)[2] || undefined);
  } else if (path) {
    openNoticeTarget(path);
  }
}

async function openSettings(section?: string): Promise<void> {
  if (await uncoverPanes()) emitAppEvent('chat-open-section', { section });
}
