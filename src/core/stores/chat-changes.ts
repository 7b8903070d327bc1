/** The user's changes to chats: pinning, archiving, muting and removing them, and who may comment. */

import type { Chat } from '../records/chat';
import { isNewer } from './chat-merge';
import { patched, type RecordChange } from './record-changes';

/** What the user can change before the service has confirmed it. */
export type ChatMark =
  | 'avatar'
  | 'pinned'
  | 'pinnedAt'
  | 'archived'
  | 'muted'
  | 'privateAccess'
  | 'visibility'
  | 'commentsEnabled';

export type ChatChange = RecordChange<Chat, ChatMark>;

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
  // A new message takes its chat out of the archive, and never puts one there. This device may have missed it.
  undoneSince: archived ? (before) => (chat) => isNewer(chat?.lastMessageId, before?.lastMessageId) : undefined,
});

export const setMuted = (muted: boolean): ChatChange => patched(() => ({ muted }));

export const setCommentsEnabled = (commentsEnabled: boolean): ChatChange => patched(() => ({ commentsEnabled }));
