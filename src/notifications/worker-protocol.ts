/** What open pages and the push worker tell each other, and what they leave for each other in the browser's storage. */

import type { PushData } from './push-data';
import type { PushedNotice } from './push-records';

/** At the site's root, so that the worker controls every page. */
export const WORKER_URL = '/push-worker.js';
export const STATE_CACHE = 'talchat-sw-state-v1';
export const MEDIA_CACHE = 'talchat-media-v1';

/** Every one of them may arrive twice. */
export type PageMessage =
  /** Who is signed in; empty for nobody. */
  | { type: 'chat-current-user'; userId: string }
  /** The chat before the eyes of this window's user, told again while it stays there. */
  | { type: 'chat-active-chat'; chatId: string; userId: string; active: boolean }
  | { type: 'chat-message-seen'; messageId: string }
  | { type: 'chat-clear-media-cache' };

/** Names the message that a push is about; the texts are empty where it does not say. */
export interface PushedMessageIds {
  chatId: string;
  messageId: string;
  notificationId: string;
  recipientId: string;
  parentMessageId: string;
}

/** A notification with buttons that was clicked; without an action, beside them. */
export interface PressedNotification {
  actionId: string;
  data: PushData;
  title: string;
  body: string;
}

export type WorkerMessage =
  | ({ type: 'chat-message-hint' | 'chat-push-shown' } & PushedMessageIds)
  | { type: 'chat-emergency-alert'; alert: PushData }
  | { type: 'chat-emergency-cancel'; alert: { id: string } }
  | { type: 'chat-system-notification'; notice: PushedNotice }
  | { type: 'open-notes'; noteId: string; reminderId: string }
  | ({ type: 'interactive-notification-action' } & PressedNotification)
  /** A page of this app, without loading it anew. */
  | { type: 'chat-open-page'; url: string }
  | { type: 'chat-notif-click'; chatId: string; parentMessageId: string; recipientId: string };
