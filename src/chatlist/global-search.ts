/** What a search on the service finds beyond the user's own chats, and how it is opened. */

import { findDirectChat } from '../chats/direct-chat';
import { getChat } from '../core/api/chats-api';
import type { Chat } from '../core/records/chat';
import { botPreviewId } from '../core/records/chat-id';
import { botToPublicPreview, searchChatToPublicPreview } from '../core/records/public-preview';
import type { SearchEntry } from '../core/records/user';
import { findChat, useChatStore } from '../core/stores/chat-store';
import { initialsFrom } from '../core/text/initials';

/** Leaves out people and closed chats that are listed already. Open ones stay, for their handles. */
export function keepNewEntries(entries: readonly SearchEntry[], listed: readonly Chat[]): SearchEntry[] {
  const ids = new Set(listed.map(({ id }) => id));
  return entries.filter(
    ({ kind, privateAccess, chatId }) => (kind !== 'user' && !privateAccess) || !chatId || !ids.has(chatId),
  );
}

/** Whether only an invitation leads there. Who belongs to a closed chat needs none. */
export const isClosedTo = ({ privateAccess, chatId }: SearchEntry): boolean =>
  privateAccess === true && !(chatId && findChat(chatId));

/** Takes what was found into the store and gives the id of its chat; nothing when it cannot be opened. */
export async function openGlobalSearchResult(entry: SearchEntry): Promise<string | undefined> {
  if (isClosedTo(entry)) return undefined;
  // What is known of the user's own chats is more than a search tells.
  if (entry.chatId && findChat(entry.chatId)) return entry.chatId;
  const chat = entry.kind === 'user' ? await findPerson(entry) : previewOf(entry);
  if (chat) useChatStore.getState().upsertChat(chat);
  return chat?.id;
}

async function findPerson({ id, chatId, name, username, avatar }: SearchEntry): Promise<Chat> {
  const own = chatId ? await getChat(chatId).catch(() => null) : null;
  return own ?? findDirectChat(id, { name, initials: initialsFrom(name), login: username, avatar });
}

function previewOf(entry: SearchEntry): Chat | null {
  if (entry.kind !== 'bot') return searchChatToPublicPreview(entry);
  const { id, name, username, avatar, visibility, enabled } = entry;
  return botToPublicPreview({ chatId: botPreviewId(id), botId: id, name, username, avatar, visibility, enabled });
}
