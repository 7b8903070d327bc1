/** Requests that find people, bots and public chats, and read their public details. */

import type { Chat } from '../records/chat';
import { isDirectChat } from '../records/chat-rights';
import type { SearchEntry } from '../records/user';
import { patchChat, useChatStore } from '../stores/chat-store';
import { asRecord, listIn, recordsOf, toText } from '../text/values';
import { apiClient } from './api-client';
import { apiFetch } from './api-fetch';
import { readChat } from './chats-api';
import { readSocketFirst } from './socket-first';
import { socketApiRequest } from './socket-request';
import { readShownName } from '../text/shown-name';

const SOCKET_LIMIT_MS = 1800;

/** People, bots and public chats whose name or login matches. */
export async function searchUsers(query: string, signal?: AbortSignal): Promise<SearchEntry[]> {
  const text = query.trim();
  return text ? readEntries(`/users/search?q=${encodeURIComponent(text)}`, signal) : [];
}

/** The service's own accounts. */
export const getSystemAccounts = (): Promise<SearchEntry[]> => readEntries('/system/accounts');

const readEntries = (path: string, signal?: AbortSignal): Promise<SearchEntry[]> =>
  readSocketFirst({
    path,
    timeoutMs: SOCKET_LIMIT_MS,
    overHttp: async () => (await apiClient.get(path, { signal })).data,
    read: transformSearchResults,
  });

export function transformSearchResults(reply: unknown): SearchEntry[] {
  return recordsOf(listIn(reply, 'users'))
    .filter(({ id }) => toText(id))
    .map(readSearchEntry);
}

type SearchItem = Record<string, unknown>;

function readSearchEntry(item: SearchItem): SearchEntry {
  const shared = {
    id: String(item.id),
    avatar: toText(item.avatar ?? item.avatarUrl ?? item.avatar_url),
    official: Boolean(item.official),
    verified: Boolean(item.verified ?? item.isVerified),
    projectOfficial: Boolean(item.projectOfficial),
  };
  if (item.isChat || item.type === 'group' || item.type === 'channel') return { ...shared, ...readFoundChat(item) };
  if (item.type === 'bot') return { ...shared, ...readFoundBot(item) };
  return {
    ...shared,
    kind: 'user',
    name: readShownName(item.username) || toText(item.login) || `Пользователь ${shared.id}`,
    username: toText(item.login) ?? '',
    verified: Boolean(item.verified || item.isVerified),
  };
}

const readFoundChat = (item: SearchItem) => ({
  kind: item.type === 'channel' ? ('channel' as const) : ('group' as const),
  name: readShownName(item.name) || readShownName(item.username) || `Чат ${String(item.id)}`,
  username: toText(item.handle) ?? '',
  chatId: String(item.chatId ?? item.id),
  visibility: readVisibility(item),
  privateAccess: item.visibility !== 'public',
});

const readFoundBot = (item: SearchItem) => ({
  kind: 'bot' as const,
  name: readShownName(item.username) || toText(item.login) || `Бот ${String(item.id)}`,
  username: toText(item.login) ?? '',
  chatId: item.chatId ? String(item.chatId) : undefined,
  visibility: readVisibility(item),
  // The owner of a private bot gets in without an invite.
  privateAccess: item.visibility !== 'public' && !item.ownerAccess,
  enabled: item.enabled !== false,
  ownerAccess: Boolean(item.ownerAccess),
});

const readVisibility = (item: SearchItem) =>
  item.visibility === 'public' ? ('public' as const) : ('private' as const);

/** The owner of a handle, and the chat if the user is a member of it. */
export interface ResolvedHandle {
  kind: 'user' | 'group' | 'channel' | 'bot';
  handle?: string;
  login?: string;
  name?: string;
  avatar?: string;
  userId?: string;
  chatId?: string;
  botId?: string;
  visibility?: 'public' | 'private';
  isMember: boolean;
  enabled: boolean;
  official: boolean;
  projectOfficial: boolean;
}

/** Asks who owns a handle. With HTTP only, this also works for visitors without a session. */
export async function resolveHandle(
  handle: string,
  { httpOnly = false } = {},
): Promise<{ resolved: ResolvedHandle | null; chat: Chat | null }> {
  const path = `/handles/${encodeURIComponent(handle)}`;
  const reply = await (httpOnly ? apiFetch(path) : socketApiRequest({ path, fallbackOnSocketFailure: true }));
  const { resolved, chat } = asRecord(reply);
  return { resolved: readResolvedHandle(asRecord(resolved)), chat: readChat(chat) };
}

function readResolvedHandle(record: Record<string, unknown>): ResolvedHandle | null {
  const { kind, userId, chatId, botId, visibility } = record;
  if (kind !== 'user' && kind !== 'group' && kind !== 'channel' && kind !== 'bot') return null;
  return {
    kind,
    handle: toText(record.handle),
    login: toText(record.login),
    name: readShownName(record.name),
    avatar: toText(record.avatar),
    userId: userId ? String(userId) : undefined,
    chatId: chatId ? String(chatId) : undefined,
    botId: botId ? String(botId) : undefined,
    visibility: visibility === 'public' || visibility === 'private' ? visibility : undefined,
    isMember: Boolean(record.isMember ?? record.is_member),
    enabled: record.enabled !== false,
    official: Boolean(record.official),
    projectOfficial: Boolean(record.projectOfficial),
  };
}

/** The id of the user's chat with the owner of a login, if there is one. */
export async function findChatOfLogin(login: string): Promise<string | undefined> {
  const reply = asRecord(await socketApiRequest({ path: `/users/by-login/${encodeURIComponent(login)}` }));
  return toText(reply.chatId ?? asRecord(reply.chat).id);
}

const peerRequests = new Map<string, Promise<Record<string, unknown>>>();

/** The service's record of a person. Screens that ask at the same moment share one request. */
export function readPeerRecord(userId: string): Promise<Record<string, unknown>> {
  const shared = peerRequests.get(userId);
  if (shared) return shared;
  const request = socketApiRequest({ path: `/users/${encodeURIComponent(userId)}` })
    .then((reply) => {
      const record = asRecord(reply);
      return record.user ? asRecord(record.user) : record;
    })
    .finally(() => peerRequests.delete(userId));
  peerRequests.set(userId, request);
  return request;
}

/** The person's public key for secret chats. Null when they have not published one. */
export async function readPublicKey(userId: string): Promise<string | null> {
  const { publicKey, public_key: olderName } = await readPeerRecord(userId);
  return toText(publicKey ?? olderName) || null;
}

/** Blocks or unblocks a person, and marks the private and secret chats with this person. */
export async function setUserBlocked(userId: string, blocked: boolean): Promise<void> {
  const path = `/users/${encodeURIComponent(userId)}/block`;
  await socketApiRequest({ method: 'POST', path, body: { blocked } });
  const { chats } = useChatStore.getState();
  const isWithPerson = (chat: Chat) => chat.peerId === userId && isDirectChat(chat);
  for (const chat of chats.filter(isWithPerson)) patchChat(chat.id, { blockedByMe: blocked });
}
