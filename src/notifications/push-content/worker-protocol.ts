/** The messages between open pages and the push worker, and the name of their shared browser cache. */

import type { LastWords } from '../../notes/saving/last-words';
import type { PushData } from './push-data';
import type { PushedNotice } from './push-records';

/** The worker stands at the root of the site, so that it controls every page. */
export const WORKER_URL = '/push-worker.js';
export const STATE_CACHE = 'talchat-sw-state-v1';

/** Every message may arrive twice. */
export type PageMessage =
  /** The signed-in user; empty when nobody is signed in. */
  | { type: 'chat-current-user'; userId: string }
  /** The chat that the user sees in this window. Repeated while the chat stays open. */
  | { type: 'chat-active-chat'; chatId: string; userId: string; active: boolean }
  | { type: 'chat-message-seen'; messageId: string }
  /** Unsent words of a note, when the page closes. */
  | { type: 'chat-last-words'; words: LastWords }
  | { type: 'chat-clear-media-cache' };

/** The message that a push is about. Missing ids are empty. */
export interface PushedMessageIds {
  chatId: string;
  messageId: string;
  notificationId: string;
  recipientId: string;
  parentMessageId: string;
}

/** A click on a notification with buttons. `actionId` is empty when the click did not hit a button. */
export interface PressedNotification {
  actionId: string;
  data: PushData;
  title: string;
  body: string;
}

export type WorkerMessage =
  | ({ type: 'chat-message-hint' | 'chat-push-shown' | 'chat-notif-click' } & PushedMessageIds)
  | { type: 'chat-emergency-alert'; alert: PushData }
  | { type: 'chat-emergency-cancel'; alert: { id: string } }
  | { type: 'chat-system-notification'; notice: PushedNotice }
  | { type: 'open-notes'; noteId: string; reminderId: string }
  | ({ type: 'interactive-notification-action' } & PressedNotification)
  /** Opens a page of this app without a reload. */
  | { type: 'chat-open-page'; url: string };
