/** What the user does with a chat in the own list: pinning, archiving, muting and removing it. */

import type { Chat } from '../records/chat';
import { type Change, type Changes, createChanges, type Screen } from './changes';

/** A removed chat is undefined. */
type ListedChat = Chat | undefined;

export interface ChatChange {
  change: Change<ListedChat>;
  /** So long after the change, the service may still send older records. */
  staysMs?: number;
}

const PIN_MS = 30_000;
const ARCHIVE_MS = 120_000;

export function setPinned(pinned: boolean): ChatChange {
  const pinnedAt = pinned ? new Date().toISOString() : null;
  const isSo = (chat: Chat) => chat.pinned === pinned && (!pinned || Boolean(chat.pinnedAt));
  return { change: (chat) => (!chat || isSo(chat) ? chat : { ...chat, pinned, pinnedAt }), staysMs: PIN_MS };
}

export const setArchived = (archived: boolean): ChatChange => ({
  change: (chat) => (!chat || Boolean(chat.archived) === archived ? chat : { ...chat, archived }),
  staysMs: ARCHIVE_MS,
});

export const setMuted = (muted: boolean): ChatChange => ({ change: (chat) => chat && { ...chat, muted } });

export const REMOVED: ChatChange = { change: () => undefined };

export function createChatChanges(screenOf: (chatId: string) => Screen<ListedChat>) {
  const changed = new Map<string, Changes<ListedChat>>();

  const changesOf = (chatId: string): Changes<ListedChat> => {
    const changes = changed.get(chatId) ?? createChanges(screenOf(chatId));
    changed.set(chatId, changes);
    return changes;
  };

  return {
    /** Changes chats at once and tells the service with one request. Fails, and takes all of it back, when that fails. */
    async make(chatIds: readonly string[], { change, staysMs }: ChatChange, send: () => Promise<void>): Promise<void> {
      let request: Promise<void> | undefined;
      const sendOnce = () => (request ??= send());
      await Promise.all(chatIds.map((chatId) => changesOf(chatId).make(change, sendOnce, staysMs)));
    },
    /** Shows what the service has done already, or what it knows nothing of. */
    confirm: (chatId: string, { change, staysMs }: ChatChange) => changesOf(chatId).confirm(change, staysMs),
    /** The record of a chat that was asked for at some time, with what was changed after that. */
    since: (askedAt: number, chat: Chat): ListedChat => {
      const changes = changed.get(chat.id);
      return changes ? changes.since(askedAt, chat) : chat;
    },
    /** How a chat has to be shown now that the service holds this record. */
    over: (chat: Chat): ListedChat => {
      const changes = changed.get(chat.id);
      return changes ? changes.over(chat) : chat;
    },
    forget: () => changed.clear(),
  };
}
