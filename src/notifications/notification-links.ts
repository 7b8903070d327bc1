/** The pages that notifications open. */

import { safeAppPath } from '../core/text/safe-path';
import { type PushData, pushText } from './push-data';

/** The post whose comments a message belongs to, if it is a comment. */
export function notificationCommentPostId(data: PushData): string | null {
  const id = pushText(data, 'parentMessageId');
  return /^[1-9]\d*$/.test(id) ? id : null;
}

export function notificationChatUrl(chatId: string, data: PushData): string {
  if (!chatId) return '/m';
  const postId = notificationCommentPostId(data);
  return `/m/${encodeURIComponent(chatId)}${postId ? `?comments=${encodeURIComponent(postId)}` : ''}`;
}

export interface ReminderTarget {
  noteId?: string;
  reminderId?: string;
}

export function reminderTargetOf(data: PushData): ReminderTarget {
  const [noteId, reminderId] = [pushText(data, 'noteId'), pushText(data, 'reminderId')];
  return { ...(noteId && { noteId }), ...(reminderId && { reminderId }) };
}

export const reminderUrl = (target: ReminderTarget): string =>
  `/m?${new URLSearchParams({ open: 'notes', ...target })}`;

/** Where a notice leads: a page of the app, a secure address of somebody else, or nowhere. */
export function noticeTarget(actionUrl: string): string | null {
  const address = actionUrl.trim();
  if (address.startsWith('/')) return safeAppPath(address);
  if (!URL.canParse(address)) return null;
  const { protocol, username, password, href } = new URL(address);
  return protocol === 'https:' && !username && !password ? href : null;
}

/** Whether the main screen stands behind a path: it opens chats, notes and notices by itself. */
export const isMessengerPage = (path: string): boolean =>
  /^\/(?:(?:m|chats|settings)(?:\/|$)|c\/[^/]+\/\d+|$)/.test(path);

/** Whether a page of this app stands behind a path, and not one of its neighbours on the host. */
export const isAppPage = (path: string): boolean =>
  isMessengerPage(path) || /^\/(?:c|u|login|qr-login|invite|notes)(?:\/|$)/.test(path);
