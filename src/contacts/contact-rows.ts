/** Selects, sorts and groups the contacts. */

import type { Chat } from '../core/records/chat';
import { isPlaceholderId } from '../core/records/chat-id';
import { isDirectChat } from '../core/records/chat-rights';
import type { SearchEntry } from '../core/records/user';
import { type AvatarColor, initialsFrom } from '../core/text/initials';
import { searchable } from '../core/text/searchable';
import { contactColorFor } from './contact-colors';
import { byName, normalizePhoneDigits, type PhoneContact, phoneContactSubtitle, phoneKey } from './phone-book';

interface RowLook {
  /** Also identifies the row that is being opened. */
  id: string;
  name: string;
  subtitle: string;
  initials: string;
  color: AvatarColor;
  avatar?: string;
  online?: boolean;
  verified?: boolean;
  official?: boolean;
  /** Can only be opened with an invitation. */
  privateAccess?: boolean;
}

type ChatContactRow = RowLook & { kind: 'chat'; chat: Chat };
type PhoneContactRow = RowLook & { kind: 'phonebook'; contact: PhoneContact };
type FoundRow = RowLook & { kind: 'search'; user: SearchEntry };
export type ContactRowData = ChatContactRow | PhoneContactRow | FoundRow;

/** The people with whom the user has a private or secret chat, each listed once. */
export function contactsFromChats(chats: readonly Chat[]): Chat[] {
  const people = new Set<string>();
  const phones = new Set<string>();
  const contacts = chats.filter((chat) => {
    if (isPlaceholderId(chat.id) || !isDirectChat(chat) || chat.saved) return false;
    const person = chat.peerId ?? chat.id;
    const phone = phoneKey(chat.phone);
    if (people.has(person) || (phone && phones.has(phone))) return false;
    people.add(person);
    if (phone) phones.add(phone);
    return true;
  });
  return contacts.sort(byName);
}

/**
 * The contacts and the address book, as rows that match the search. A person in both is listed once, as a contact, unless
 * only their name in the address book matches.
 */
export function listContactRows(
  contacts: readonly Chat[],
  phoneContacts: readonly PhoneContact[],
  query: string,
): (ChatContactRow | PhoneContactRow)[] {
  const isWanted = (row: RowLook) => contactMatchesQuery(row, query);
  const listed = contacts.map(rowOfChat).filter(isWanted);
  const known = new Set(listed.map(({ chat }) => phoneKey(chat.phone)));
  const others = phoneContacts.filter(({ phones }) => {
    const keys = phones.map(phoneKey);
    return !keys.some((key) => key && known.has(key));
  });
  return [...listed, ...others.map(rowOfPhoneContact).filter(isWanted)].sort(byName);
}

export function contactMatchesQuery({ name, subtitle }: Pick<RowLook, 'name' | 'subtitle'>, query: string): boolean {
  const wanted = searchable(query.trim());
  if (searchable(`${name} ${subtitle}`).includes(wanted)) return true;
  const digits = normalizePhoneDigits(wanted);
  return digits.length > 1 && normalizePhoneDigits(subtitle).includes(digits);
}

/**
 * The search results of the service that are not listed yet. The service also finds contacts by what their rows do not
 * show, such as the phone number.
 */
export function listFoundRows(
  entries: readonly SearchEntry[],
  listed: readonly (ChatContactRow | PhoneContactRow)[],
  chats: readonly Chat[],
): FoundRow[] {
  const contacts = listed.flatMap((row) => (row.kind === 'chat' ? row.chat : []));
  const people = new Set(contacts.map(({ id, peerId }) => peerId ?? id));
  const isListed = ({ id, kind, chatId, privateAccess }: SearchEntry) => {
    // A person and a bot can have the same id.
    if (kind === 'user') return people.has(id) || contacts.some((chat) => chat.id === chatId);
    return privateAccess === true && chats.some((chat) => chat.id === chatId);
  };
  return entries.filter((entry) => !isListed(entry)).map(rowOfFound);
}

/** Groups rows by the first letter of their names. */
export function groupByLetter<Row extends { name: string }>(rows: readonly Row[]): { letter: string; rows: Row[] }[] {
  const groups = new Map<string, Row[]>();
  for (const row of rows) {
    const letter = letterOf(row.name);
    groups.set(letter, [...(groups.get(letter) ?? []), row]);
  }
  return [...groups]
    .map(([letter, own]) => ({ letter, rows: own }))
    .sort((one, other) => byName({ name: one.letter }, { name: other.letter }));
}

function letterOf(name: string): string {
  const letter = name.trim().charAt(0).toUpperCase();
  return /^[A-ZА-ЯЁ]$/.test(letter) ? letter : '#';
}

const withAt = (login: string): string => (login.startsWith('@') ? login : `@${login}`);

function rowOfChat(chat: Chat): ChatContactRow {
  const { id, name, initials, color, avatar, online, verified, official } = chat;
  return {
    kind: 'chat',
    id: `chat:${id}`,
    name,
    subtitle: subtitleOf(chat),
    initials: initials || initialsFrom(name),
    color,
    avatar,
    online,
    verified,
    official,
    chat,
  };
}

function subtitleOf({ kind, online, login, phone }: Chat): string {
  if (online) return 'онлайн';
  if (login) return withAt(login);
  return phone || (kind === 'secret' ? 'секретный чат' : 'личный чат');
}

function rowOfPhoneContact(contact: PhoneContact): PhoneContactRow {
  const { id, name } = contact;
  return {
    kind: 'phonebook',
    id: `phone:${id || name}`,
    name,
    subtitle: phoneContactSubtitle(contact),
    initials: initialsFrom(name),
    color: contactColorFor(id || name),
    contact,
  };
}

const KINDS: Record<SearchEntry['kind'], string> = {
  user: 'пользователь Таво.Чат',
  group: 'группа',
  channel: 'канал',
  bot: 'бот',
};

function rowOfFound(user: SearchEntry): FoundRow {
  const { id, kind, name, username, avatar, verified, official, privateAccess } = user;
  return {
    kind: 'search',
    id: `search:${kind}:${id}`,
    name,
    subtitle: username ? withAt(username) : KINDS[kind],
    initials: initialsFrom(name),
    color: contactColorFor(id || name),
    avatar,
    verified,
    official,
    privateAccess,
    user,
  };
}
