import { emitAppEvent } from '../../core/events';
import { goToPage } from '../../core/page-address';
import { decodePathPart } from '../../core/text/safe-path';
import { requestOpenNotes } from '../../notes/notes-target';
import { openExternalUrl } from '../../platform/browser/external-links';
import { uncoverPanes } from '../../ui/layers/uncover-panes';
import { leadToChats } from '../lead-to-chats';
import { isMessengerPage, notificationCommentPostId, reminderTargetOf } from '../push-content/notification-links';
import type { PushData, PushMessage } from '../push-content/push-data';
import { type PushedNotice, pushedNoticeOf } from '../push-content/push-records';
import { showSystemNotice } from '../service-notices/shown-notice';
import { parseSystemNotification } from '../service-notices/system-notice';

/** Opens the target of a notice, or the notice itself when it has no target. */
export function openPushedNotice(data: PushData, shown: PushMessage['notification']): void {
  const notice = pushedNoticeOf(data, shown);
  if (notice.actionUrl) openNoticeTarget(notice.actionUrl);
  else showPushedNotice(notice);
}

/**
 * Shows the notice itself. The main screen may still be starting and would miss an event, so the notice goes into a
 * store.
 */
export function showPushedNotice(notice: PushedNotice): void {
  showSystemNotice(parseSystemNotification(notice));
  leadToChats();
}

/** Opens a target that `noticeTarget` has accepted: pages of the app in this window, other addresses outside it. */
export function openNoticeTarget(target: string): void {
  if (!target.startsWith('/')) void openExternalUrl(target);
  else if (isMessengerPage(location.pathname)) openInMessenger(target);
  else goToPage(target);
}

/** Uses events, because the main screen may already have this address while another view covers it. */
function openInMessenger(target: string): void {
  const { pathname, searchParams } = new URL(target, location.origin);
  const query = Object.fromEntries(searchParams);
  const [, place, part] = /^\/(m|chats)?(?:\/([^/]+))?\/?$/.exec(pathname) ?? [];
  const chatId = place && part && decodePathPart(part);
  if (query.open === 'notes') requestOpenNotes(reminderTargetOf(query));
  else if (chatId && query.message) void openMessage(chatId, query.message);
  else if (chatId) {
    const parentMessageId = notificationCommentPostId({ parentMessageId: query.comments }) ?? undefined;
    emitAppEvent('chat-notif-click', { chatId, parentMessageId });
  } else if (pathname === '/' || (place && !part)) void openHome();
  else goToPage(target);
}

async function openMessage(chatId: string, messageId: string): Promise<void> {
  if (await uncoverPanes()) emitAppEvent('chat-open-message', { chatId, messageId });
}

async function openHome(): Promise<void> {
  if (await uncoverPanes()) emitAppEvent('chat-open-home');
}
