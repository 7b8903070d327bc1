/** Opens people and chats that are not contacts yet. */

import { findChatWith, findDirectChat } from '../chats/direct-chat';
import { joinPublicBot } from '../core/api/chats-api';
import { searchUsers } from '../core/api/people-api';
import type { Chat } from '../core/records/chat';
import { searchChatToPublicPreview } from '../core/records/public-preview';
import type { SearchEntry } from '../core/records/user';
import { findChat, useChatStore } from '../core/stores/chat-store';
import { initialsFrom } from '../core/text/initials';
import { type PhoneContact, phoneKey } from './phone-book';

export const SEARCH_FAILURE = 'Поиск временно недоступен';
export const PRIVATE_HINT = 'Приватный чат открывается только по приглашению';

/** Adds a search result to the store and returns the id of its chat. Throws when the chat cannot be opened. */
export async function openSearchEntry(entry: SearchEntry): Promise<string> {
  const { id, kind, chatId, privateAccess } = entry;
  const known = (chatId ? findChat(chatId) : undefined) ?? (kind === 'user' ? findChatWith(id) : undefined);
  if (known) return known.id;
  if (privateAccess) throw new Error(PRIVATE_HINT);
  const chat = await findEntryChat(entry);
  if (!chat) throw new Error('Такого чата больше нет');
  useChatStore.getState().upsertChat(chat);
  return chat.id;
}

async function findEntryChat(entry: SearchEntry): Promise<Chat | null> {
  const { id, kind, name, username, avatar } = entry;
  if (kind === 'bot') return joinPublicBot(id);
  if (kind !== 'user') return searchChatToPublicPreview(entry);
  return findDirectChat(id, { name, initials: initialsFrom(name), login: username || undefined, avatar });
}

/** Finds the user who has one of a contact's numbers; undefined when there is none. */
export async function findPhoneContact({ phones }: PhoneContact): Promise<SearchEntry | undefined> {
  let failure: unknown;
  // Phones write numbers with dots, special hyphens and invisible signs.
  for (const number of phones.flatMap((phone) => phoneKey(phone) ?? [])) {
    try {
      const person = (await searchUsers(number)).find(({ kind }) => kind === 'user');
      if (person) return person;
    } catch (error) {
      failure = error;
    }
  }
  // As long as one number could not be looked up, the person may still use the service.
  if (failure) throw new Error(SEARCH_FAILURE, { cause: failure });
  return undefined;
}
