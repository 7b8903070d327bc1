/** The pages that notifications open. */

import { safeAppPath } from '../../core/text/safe-path';
import { type PushData, pushText } from './push-data';

/** The id of the post when a message is a comment, or else null. */
export function notificationCommentPostId(data: PushData): string | null {
  const id = pushText(data, 'parentMessageId');
  return /^[1-9]\d*$/.test(id) ? id : null;
}

/** The message to show when the user presses its notification. */
export const notifiedMessageOf = (data: PushData) => ({
  messageId: pushText(data, 'messageId') || undefined,
  parentMessageId: notificationCommentPostId(data) ?? undefined,
});

export function notificationChatUrl(chatId: string, data: PushData): string {
  if (!chatId) return '/m';
  const postId = notificationCommentPostId(data);
  return `/m/${encodeURIComponent(chatId)}${postId ? `?comments=${encodeURIComponent(postId)}` : ''}`;
}

interface ReminderTarget {
  noteId?: string;
  reminderId?: string;
}

export function reminderTargetOf(data: PushData): ReminderTarget {
  const [noteId, reminderId] = [pushText(data, 'noteId'), pushText(data, 'reminderId')];
  return { ...(noteId && { noteId }), ...(reminderId && { reminderId }) };
}

export const reminderUrl = (target: ReminderTarget): string =>
  `/m?${new URLSearchParams({ open: 'notes', ...target })}`;

/** The target of a notice: a page of the app, an external HTTPS address, or null. */
export function noticeTarget(actionUrl: string): string | null {
  const address = actionUrl.trim();
  if (address.startsWith('/')) return safeAppPath(address);
  if (!URL.canParse(address)) return null;
  const { protocol, username, password, href } = new URL(address);
  return protocol === 'https:' && !username && !password ? href : null;
}

/** Whether a path belongs to the main screen, which opens chats, notes and notices without loading a page. */
export const isMessengerPage = (path: string): boolean =>
  /^\/(?:(?:m|chats|settings)(?:\/|$)|c\/[^/]+\/\d+|$)/.test(path);

/** Whether a path is a page of this app. Other services share the host. */
export const isAppPage = (path: string): boolean =>
  isMessengerPage(path) || /^\/(?:c|u|login|qr-login|invite|notes)(?:\/|$)/.test(path);
