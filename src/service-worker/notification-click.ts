/** Opens the target of a clicked notification. Open pages do not reload for this, so that no call breaks off. */

import { safeAppPath } from '../core/text/safe-path';
import { parseInteractiveNotificationFromData, pressedAction } from '../notifications/push-content/interactive-block';
import { interactiveChatId } from '../notifications/push-content/interactive-links';
import { handOver, type HandedOver } from '../notifications/push-content/handed-over';
import {
  isAppPage,
  isMessengerPage,
  notificationChatUrl,
  reminderTargetOf,
  reminderUrl,
} from '../notifications/push-content/notification-links';
import { type PushData, pushKindOf, pushText } from '../notifications/push-content/push-data';
import { clickedAlertOf, pushedNoticeOf } from '../notifications/push-content/push-records';
import type { PressedNotification, WorkerMessage } from '../notifications/push-content/worker-protocol';
import { openWindows, pushedMessageIds } from './pages';
import { recordNotificationAction } from './report';
import { type PageWindow, worker } from './scope';

interface ClickTarget {
  /** The address to open if no messenger page is open. */
  url: string;
  /** The message for a messenger page that is already open. */
  message: WorkerMessage;
  /** Data for the new page. The page trusts them because they come from the worker. */
  handedOver?: [kind: HandedOver, text: string];
}

export async function handleNotificationClick(notification: Notification, actionId: string): Promise<void> {
  notification.close();
  const data = (notification.data ?? {}) as PushData;
  await Promise.all([recordNotificationAction('click', data), openTarget(targetOf(notification, data, actionId))]);
}

async function openTarget(target: ClickTarget): Promise<void> {
  const { url, message, handedOver } = target;
  if (new URL(url, worker.location.origin).origin !== worker.location.origin) {
    await worker.clients.openWindow(url);
    return;
  }
  const pages = await openWindows();
  const messenger = pages.find((page) => isMessengerPage(pathOf(page)));
  if (messenger) {
    messenger.postMessage(message);
    return bringToFront(messenger);
  }
  // Without these data, the page still opens, but shows less.
  if (handedOver) await handOver(...handedOver).catch(() => {});
  const page = pages.find((one) => isAppPage(pathOf(one)));
  if (page) {
    page.postMessage({ type: 'chat-open-page', url } satisfies WorkerMessage);
    await bringToFront(page);
  } else if (!(await navigate(pages[0], url))) await worker.clients.openWindow(url);
}

/** Some browsers do not let the worker focus a window. */
async function bringToFront(page: PageWindow): Promise<void> {
  await page.focus().catch(() => {});
}

/** The worker can navigate only pages that it controls. */
async function navigate(page: PageWindow | undefined, url: string): Promise<boolean> {
  try {
    const opened = await page?.navigate(url);
    if (opened) await bringToFront(opened);
    return Boolean(opened);
  } catch {
    return false;
  }
}

const pathOf = ({ url }: PageWindow) => new URL(url).pathname;

function targetOf({ title, body }: Notification, data: PushData, actionId: string): ClickTarget {
  const block = parseInteractiveNotificationFromData(data);
  switch (pushKindOf(data, block !== null)) {
    case 'emergency-alert': {
      const alert = clickedAlertOf(data, { title, body });
      return recordTarget('emergencyAlert', alert, { type: 'chat-emergency-alert', alert });
    }
    case 'reminder': {
      const { noteId = '', reminderId = '' } = reminderTargetOf(data);
      return { url: reminderUrl(reminderTargetOf(data)), message: { type: 'open-notes', noteId, reminderId } };
    }
    case 'notice': {
      const notice = pushedNoticeOf(data, { title, body });
      const url = ownPathOf(notice.actionUrl);
      if (url) return { url, message: { type: 'chat-open-page', url } };
      return recordTarget('systemNotice', notice, { type: 'chat-system-notification', notice });
    }
    case 'interactive': {
      const action = block ? pressedAction(block, actionId) : undefined;
      const chatId = block && interactiveChatId(block, action, [pushText(data, 'chatId')]);
      const pressed: PressedNotification = { actionId, data, title, body };
      return {
        url: chatId ? notificationChatUrl(chatId, {}) : (safeAppPath(action?.route) ?? '/m'),
        message: { type: 'interactive-notification-action', ...pressed },
        handedOver: ['action', JSON.stringify(pressed)],
      };
    }
    default: {
      const ids = pushedMessageIds(data);
      return { url: notificationChatUrl(ids.chatId, data), message: { type: 'chat-notif-click', ...ids } };
    }
  }
}

function recordTarget(kind: HandedOver, record: object, message: WorkerMessage): ClickTarget {
  const text = JSON.stringify(record);
  return { url: `/m?${kind}=${encodeURIComponent(text)}`, message, handedOver: [kind, text] };
}

/** A full address of this site is reduced to its path. */
function ownPathOf(address: string): string | null {
  return address.startsWith(`${worker.location.origin}/`)
    ? safeAppPath(address.slice(worker.location.origin.length))
    : address;
}
