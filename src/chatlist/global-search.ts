/** Finds people and chats on the service that are not in the user's list, and opens them. */

import { findDirectChat } from '../chats/direct-chat';
import { getChat } from '../core/api/chats-api';
import { loadForPress } from '../core/opening';
import type { Chat } from '../core/records/chat';
import { botPreviewId } from '../core/records/chat-id';
import { botToPublicPreview, searchChatToPublicPreview } from '../core/records/public-preview';
import type { SearchEntry } from '../core/records/user';
import { findChat, useChatStore } from '../core/stores/chat-store';
import { initialsFrom } from '../core/text/initials';

/**
 * Leaves out people and private chats that are already listed. Public chats stay, because the results show their
 * logins.
 */
export function keepNewEntries(entries: readonly SearchEntry[], listed: readonly Chat[]): SearchEntry[] {
  const ids = new Set(listed.map(({ id }) => id));
  return entries.filter(
    ({ kind, privateAccess, chatId }) => (kind !== 'user' && !privateAccess) || !chatId || !ids.has(chatId),
  );
}

/** Whether the user needs an invitation to open the chat. Members of a private chat need none. */
export const isClosedTo = ({ privateAccess, chatId }: SearchEntry): boolean =>
  privateAccess === true && !(chatId && findChat(chatId));

/** Adds a search result to the store and returns the id of its chat; undefined when it cannot be opened. */
export async function openGlobalSearchResult(entry: SearchEntry): Promise<string | undefined> {
  if (isClosedTo(entry)) return undefined;
  // The stored record of the user's own chat is more complete than the search result.
  if (entry.chatId && findChat(entry.chatId)) return entry.chatId;
  const chat = entry.kind === 'user' ? await findPerson(entry) : previewOf(entry);
  if (chat) useChatStore.getState().upsertChat(chat);
  return chat?.id;
}

async function findPerson({ id, chatId, name, username, avatar }: SearchEntry): Promise<Chat> {
  const own = chatId ? await loadForPress(() => getChat(chatId)).catch(() => null) : null;
  return own ?? findDirectChat(id, { name, initials: initialsFrom(name), login: username, avatar });
}

function previewOf(entry: SearchEntry): Chat | null {
  if (entry.kind !== 'bot') return searchChatToPublicPreview(entry);
  const { id, name, username, avatar, visibility, enabled } = entry;
  return botToPublicPreview({ chatId: botPreviewId(id), botId: id, name, username, avatar, visibility, enabled });
}
