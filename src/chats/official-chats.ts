/** The chats with the service's own accounts: those that the user has, and those that the list offers. */

import { OFFICIAL_LOGINS, VIRTUAL_SYSTEM_CHAT_LOGINS } from '../config';
import { getSystemAccounts, searchUsers } from '../core/api/people-api';
import type { Chat } from '../core/records/chat';
import { officialChatId, userOfPlaceholder } from '../core/records/chat-id';
import { isOfficialLogin, normalizeLogin } from '../core/records/official-accounts';
import { PLACEHOLDER_COLOR } from '../core/records/peer-placeholder';
import type { SearchEntry } from '../core/records/user';
import { oncePerRecord } from '../core/text/once-per-record';

/** The chats of the tab "Системные": first those that the user has, then those that the user can start. */
export function mergeOfficialChats(chats: readonly Chat[], extra: readonly Chat[] = []): Chat[] {
  // `filter` makes a new array, so the pushes below leave the caller's list as it was. Both logins
  // and ids are collected, because a candidate may match a chat by either.
  const merged = chats.filter(isListedOfficialChat);
  const logins = new Set(merged.map(loginOf));
  const ids = new Set(merged.map(({ id }) => id));
  // Candidates from `extra` come before the virtual ones, so where both have a login, the one from
  // `extra` is taken. Each candidate taken goes into both sets, which also drops duplicates within
  // `extra`.
  for (const candidate of [...extra, ...VIRTUAL_CHATS]) {
    const login = loginOf(candidate);
    if (!login || logins.has(login) || ids.has(candidate.id)) continue;
    logins.add(login);
    ids.add(candidate.id);
    merged.push(candidate);
  }
  return merged;
}

/** A chat that exists only on this device. Opening it opens the account behind it. */
export function createSystemChat(login: string, known: Partial<Chat> = {}): Chat {
  const handle = normalizeLogin(login);
  // An explicit `undefined` would overwrite a default when `given` is spread below. Dropping it
  // lets a caller pass `id: undefined` and still get the id made from the login.
  const given = Object.fromEntries(Object.entries(known).filter(([, value]) => value !== undefined)) as Partial<Chat>;
  const name = given.name || `@${handle}`;
  return {
    id: officialChatId(handle),
    kind: 'dm',
    name,
    initials: initialsOf(name),
    color: PLACEHOLDER_COLOR,
    login: handle,
    openHandle: handle,
    verified: false,
    official: true,
    projectOfficial: true,
    preview: 'Системный чат',
    time: '',
    unread: 0,
    pinned: false,
    messages: [],
    ...given,
    systemVirtual: true,
  };
}

/** The official accounts that the service offers. Never fails. */
export async function loadSystemChats(): Promise<Chat[]> {
  // The search is the fallback. It settles even if each of its requests fails, so the worst result
  // is an empty list.
  const entries = await getSystemAccounts().catch(searchOfficialAccounts);
  const chats = new Map<string, Chat>();
  for (const entry of entries) {
    const login = normalizeLogin(entry.username);
    if (!isOfficialLogin(login) || entry.visibility === 'private' || chats.has(login)) continue;
    chats.set(login, systemChatOf(entry, login));
  }
  return [...chats.values()];
}

async function searchOfficialAccounts(): Promise<SearchEntry[]> {
  const searches = await Promise.allSettled(OFFICIAL_LOGINS.map((login) => searchUsers(login)));
  return searches.flatMap((search) => (search.status === 'fulfilled' ? search.value : []));
}

function systemChatOf(entry: SearchEntry, login: string): Chat {
  const { kind, name, avatar, verified, official, projectOfficial } = entry;
  // Groups and channels keep the service's chat id. For other kinds it stays undefined, and
  // `createSystemChat` makes an id from the login.
  const sharedChatId = kind === 'group' || kind === 'channel' ? entry.chatId : undefined;
  return createSystemChat(login, {
    id: sharedChatId,
    kind: kind === 'user' ? 'dm' : kind,
    name: name || undefined,
    avatar,
    peerId: kind === 'user' ? entry.id : undefined,
    verified,
    // The login alone marks the account as official, even when the service does not.
    official: official || undefined,
    projectOfficial: projectOfficial || undefined,
    publicPreview: sharedChatId !== undefined,
    isMember: sharedChatId === undefined ? undefined : false,
    privateAccess: false,
    preview: PREVIEWS[kind],
  });
}

/**
 * There is no text for the kind `user`: the lookup gives `undefined`, and the default preview of
 * `createSystemChat` stays.
 */
const PREVIEWS: Partial<Record<SearchEntry['kind'], string>> = {
  channel: 'Системный канал',
  group: 'Системная группа',
  bot: 'Системный бот',
};

export const isListedOfficialChat = (chat: Chat): boolean =>
  !chat.archived && userOfPlaceholder(chat.id) === undefined && isOfficialChat(chat);

const isOfficialChat = oncePerRecord(
  (chat: Chat): boolean => chat.visibility !== 'private' && isOfficialLogin(loginOf(chat)),
);

/**
 * `||` rather than `??`, so that an empty login also falls through to the next field.
 */
const loginOf = ({ login, botUsername, openHandle }: Chat): string =>
  normalizeLogin(login || botUsername || openHandle);

function initialsOf(name: string): string {
  const parts = name
    .replace(/^@+/, '')
    .split(/[\s._-]+/)
    .filter(Boolean);
  const letters = parts.slice(0, 2).map((part) => Array.from(part)[0]);
  return letters.join('').toUpperCase() || 'S';
}

const VIRTUAL_CHATS = VIRTUAL_SYSTEM_CHAT_LOGINS.map((login) => createSystemChat(login));
