/** The last notifications of this page. The settings show them, and the user can answer them there. */

import { create } from 'zustand';
import { toNumber } from '../core/text/values';
import type { InteractiveNotification } from './push-content/interactive-block';

const MAX_ENTRIES = 100;

export interface NotificationHistoryEntry {
  id: string;
  /** The time of arrival, in milliseconds. */
  ts: number;
  /** The title. */
  chatName: string;
  body: string;
  /** Empty when the notification belongs to no chat. */
  chatId: string;
  messageId?: number;
  interactive?: InteractiveNotification;
}

interface NotifHistory {
  /** Newest first. */
  entries: readonly NotificationHistoryEntry[];
  push: (entry: Omit<NotificationHistoryEntry, 'id' | 'ts'>) => void;
  clear: () => void;
  /** Shows the new words of an edited message. */
  correct: (messageId: number, body: string) => void;
  removeByMessageId: (messageId: string | number) => void;
  /** Removes the entries of a chat. With `upToMessageId`, entries of later messages stay. */
  clearChat: (chatId: string, upToMessageId?: number) => void;
}

export const useNotifHistory = create<NotifHistory>()((set) => ({
  entries: [],
  push: (entry) =>
    set(({ entries }) => {
      // The id contains the time, so two entries of the same moment need different times.
      const ts = Math.max(Date.now(), (entries[0]?.ts ?? 0) + 1);
      return { entries: [{ ...entry, ts, id: `${entry.chatId}-${ts}` }, ...entries].slice(0, MAX_ENTRIES) };
    }),
  clear: () => set({ entries: [] }),
  correct: (messageId, body) =>
    set(({ entries }) => ({
      entries: entries.map((entry) => (entry.messageId === messageId ? { ...entry, body } : entry)),
    })),
  removeByMessageId: (messageId) =>
    set(({ entries }) => ({ entries: entries.filter((entry) => String(entry.messageId) !== String(messageId)) })),
  clearChat: (chatId, upToMessageId = 0) =>
    set(({ entries }) => ({
      entries: entries.filter((entry) => {
        const isLater = upToMessageId > 0 && toNumber(entry.messageId) > upToMessageId;
        return String(entry.chatId) !== String(chatId) || isLater;
      }),
    })),
}));
