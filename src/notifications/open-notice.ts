import { emitAppEvent } from '../core/events';
import { goToPage } from '../core/page-address';
import { decodePathPart } from '../core/text/safe-path';
import { requestOpenNotes } from '../notes/notes-target';
import { openExternalUrl } from '../platform/external-links';
import { isMessengerPage, notificationCommentPostId, reminderTargetOf } from './notification-links';
import type { PushData, PushMessage } from './push-data';
import { pushedNoticeOf } from './push-records';

/** Opens where a notice of the service leads, or else the notice itself. */
export function openPushedNotice(data: PushData, shown: PushMessage['notification']): void {
  const notice = pushedNoticeOf(data, shown);
  if (notice.actionUrl) openNoticeTarget(notice.actionUrl);
  else emitAppEvent('chat-system-notification', { ...notice });
}

/** Opens what `noticeTarget` has found safe: pages of the app in place, others outside it. */
export function openNoticeTarget(target: string): void {
  if (!target.startsWith('/')) void openExternalUrl(target);
  else if (isMessengerPage(location.pathname)) openInMessenger(target);
  else goToPage(target);
}

/** The main screen may stand at the very address already, with something else in front. */
function openInMessenger(target: string): void {
  const { pathname, searchParams } = new URL(target, location.origin);
  const query = Object.fromEntries(searchParams);
  const [, place, part] = /^\/(m|chats)?(?:\/([^/]+))?\/?$/.exec(pathname) ?? [];
  const chatId = place && part && decodePathPart(part);
  if (query.open === 'notes') requestOpenNotes(reminderTargetOf(query));
  else if (chatId && query.message) emitAppEvent('chat-open-message', { chatId, messageId: query.message });
  else if (chatId) {
    const parentMessageId = notificationCommentPostId({ parentMessageId: query.comments }) ?? undefined;
    emitAppEvent('chat-notif-click', { chatId, parentMessageId });
  } else if (pathname === '/' || (place && !part)) emitAppEvent('chat-open-home');
  else goToPage(target);
}
