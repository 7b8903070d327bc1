/** Handles the events about chats, people and folders. */

import { readChat } from '../api/chats-api';
import { invalidateMessagesCache } from '../api/message-pages';
import { clearChatMessageCache } from '../cache/chat-cache';
import { emitAppEvent } from '../events';
import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import { normalizeChatFolder } from '../records/chat-folder';
import { isDirectChat } from '../records/chat-rights';
import { isOfficialAccount } from '../records/official-accounts';
import { readPublicProfileDetails } from '../records/profile-details';
import { decryptSecretPreview } from '../secret/prepare-messages';
import { getSignedInUserId } from '../stores/signed-in-user';
import { awaitsUnreadMark, chatChanges, findChat, messagesOf, patchChat, useChatStore } from '../stores/chat-store';
import { isLocalOnlyMessage } from '../stores/message-merge';
import { countUnseen } from '../stores/seen-ahead';
import { useSettingsStore } from '../stores/settings-store';
import { initialsFrom } from '../text/initials';
import { hasFieldsOf } from '../text/same-data';
import { asRecord, firstOf, listIn, recordsOf, toText } from '../text/values';
import { recountChats } from './chat-list-loader';
import { CHAT_ID, readId, readReadEvent } from './event-readers';
import { readShownName } from '../text/shown-name';

type Payload = Record<string, unknown>;

/** Adds or updates a chat, with this user's own role and the other person of a private chat. */
export async function handleChatUpsert(payload: unknown): Promise<void> {
  const event = asRecord(payload);
  const record = event.chat ? asRecord(event.chat) : event;
  const sent = readEventChat(record);
  if (!sent) return;
  const readable = await decryptSecretPreview(sent);

  const known = findChat(readable.id);
  const myRole = readOwnRole(record) ?? known?.myRole ?? readable.myRole;
  const chat = { ...readable, ...(known && keepPerson(known)), myRole };
  useChatStore.getState().upsertChat(chat);
  // The number of unread messages goes on changing with every message, and the event has no messages at all.
  chatChanges.note(chat.id, (listed) => ({
    ...listed,
    ...chat,
    unread: listed?.unread ?? chat.unread,
    messages: listed?.messages,
  }));
  if (known && known.name !== chat.name) {
    showAuthor(({ senderChannel }) => senderChannel?.id === chat.id, { author: chat.name });
  }
}

export async function handleChatDelete(payload: unknown): Promise<void> {
  const event = asRecord(payload);
  await removeChats([...readIds(event.deletedChatIds), readId(event, 'chatId', 'deletedChatId', 'id')]);
}

/** Somebody deleted the history for everybody. */
export async function handleChatClear(payload: unknown): Promise<void> {
  const chatId = readId(asRecord(payload), ...CHAT_ID);
  if (chatId) await clearHere(chatId);
}

/** Removes the messages of a chat from this device. */
export async function clearHere(chatId: string): Promise<void> {
  useChatStore.getState().clearMessages(chatId);
  invalidateMessagesCache(chatId);
  await clearChatMessageCache(chatId);
}

/** A deleted topic takes its messages with it, but none that this user has not sent yet. */
export function handleTopicDeleted(payload: unknown): void {
  const event = asRecord(payload);
  const chatId = readId(event, ...CHAT_ID);
  const topicId = readId(event, 'topicId', 'topic_id');
  if (!chatId || !topicId) return;
  invalidateMessagesCache(chatId);
  for (const message of messagesOf(chatId)) {
    const isDeleted = String(message.topicId) === topicId && !isLocalOnlyMessage(message);
    if (isDeleted) useChatStore.getState().removeMessage(chatId, message.id);
  }
  emitAppEvent('chat-topics-updated', { chatId });
  // Nobody here knows how many of its messages were unread, because most are not loaded.
  if (findChat(chatId)?.unread) recountChats();
}

/** This user has read the chat on another device, or somebody else has read it. */
export function handleChatRead(payload: unknown): void {
  const event = readReadEvent(payload);
  if (!event) return;
  const userId = getSignedInUserId();
  const { markRead, markPeerRead } = useChatStore.getState();
  const { chatId, messageId, unreadCount } = event;
  if (event.readerId && event.readerId === userId) {
    const chat = findChat(chatId);
    // The service tells of a reading from here before it hears that the user has marked the chat as unread since.
    if (chat && awaitsUnreadMark(chat) && messageId <= (chat.lastReadMessageId ?? 0)) return;
    const unread = countUnseen({ id: chatId, unread: unreadCount, lastReadMessageId: messageId });
    markRead(chatId, unread, String(messageId));
  } else markPeerRead(chatId, messageId, userId);
}

/** Several chats were archived, muted or deleted on another device. */
export async function handleChatBulk(payload: unknown): Promise<void> {
  const { action, updatedChatIds, chatIds, deletedChatIds } = asRecord(payload);
  const { archiveChat, unarchiveChat, muteChat, unmuteChat } = useChatStore.getState();
  const changes = new Map<unknown, (chatId: string) => void>([
    ['archive', archiveChat],
    ['unarchive', unarchiveChat],
    ['mute', muteChat],
    ['unmute', unmuteChat],
  ]);
  const change = changes.get(action);
  if (change) readIds(updatedChatIds ?? chatIds).forEach(change);
  await removeChats(readIds(deletedChatIds));
}

export function handleFoldersUpdate(payload: unknown): void {
  const folders = listIn(payload, 'folders');
  if (!folders) return;
  const chatFolders = folders.map(normalizeChatFolder).filter((folder) => folder !== null);
  useSettingsStore.getState().patchSettings({ chatFolders });
}

export function handlePresenceOnline(payload: unknown): void {
  patchChatsWith(readId(asRecord(payload), 'userId'), () => ({ online: true, lastSeenAt: undefined }));
}

export function handlePresenceOffline(payload: unknown): void {
  const event = asRecord(payload);
  const lastSeenAt = toText(firstOf(event, 'lastSeenAt', 'last_seen_at'));
  patchChatsWith(readId(event, 'userId'), (chat) => ({
    online: false,
    lastSeenAt: lastSeenAt || chat.lastSeenAt,
  }));
}

/** Somebody changed their profile. */
export function handleUserUpdate(payload: unknown): void {
  const event = asRecord(payload);
  const userId = readId(event, 'userId', 'id');
  patchChatsWith(userId, () => readProfileChanges(event, userId));
  const name = readShownName(event.name);
  showAuthor(({ authorId, senderChannel }) => authorId === userId && !senderChannel, {
    ...(name && { author: name }),
    ...('avatar' in event && { authorAvatar: toText(event.avatar) }),
  });
}

/** Updates the name and the picture beside each message that this person or channel wrote. */
function showAuthor(isAuthorOf: (message: Message) => boolean, author: Pick<Message, 'author' | 'authorAvatar'>): void {
  const isOutdated = (message: Message) => isAuthorOf(message) && !hasFieldsOf(message, author);
  for (const { id, messages } of useChatStore.getState().chats) {
    if (!messages?.some(isOutdated)) continue;
    patchChat(id, { messages: messages.map((one) => (isOutdated(one) ? { ...one, ...author } : one)) });
  }
}

/** Reads the chat of an event. The other person of a private chat is the member who is not this user. */
export function readEventChat(record: Payload): Chat | null {
  const chat = readChat(record);
  if (chat?.kind !== 'dm' && chat?.kind !== 'secret') return chat;
  const members = recordsOf(record.members);
  const userId = getSignedInUserId();
  const peer = members.length > 1 && userId ? members.find((member) => readId(member, 'id') !== userId) : undefined;
  if (!peer) return chat;
  return {
    ...chat,
    ...named(readShownName(peer.username) || toText(peer.login) || chat.name),
    peerId: toText(peer.id),
    login: toText(peer.login) || chat.login,
    avatar: toText(peer.avatar) || chat.avatar,
  };
}

/** A known private chat keeps its details of the other person: only profile events change them. */
function keepPerson(known: Chat): Partial<Chat> {
  const { peerId, name, initials, avatar, login } = known;
  return peerId && isDirectChat(known) ? { peerId, name, initials, avatar, login } : {};
}

function readOwnRole({ members }: Payload): string | undefined {
  const userId = getSignedInUserId();
  // Bots have numbers of their own, and one may have the same as the user.
  const own = recordsOf(members).find(({ id, type }) => type !== 'bot' && toText(id) === userId);
  return toText(own?.role);
}

const PROFILE_DETAIL_KEYS = [
  'relationshipStatus',
  'relationship_status',
  'relationshipPartnerUserId',
  'relationship_partner_user_id',
  'relationshipPartnerId',
  'relationship_partner_id',
  'relationshipPartner',
  'relationship_partner',
  'maritalStatus',
  'marital_status',
  'birthDate',
  'birth_date',
  'birthday',
];

/** Reads only the fields that the event names. The rest of the profile stays as it is. */
function readProfileChanges(event: Payload, userId: string): Partial<Chat> {
  const name = readShownName(event.name);
  const changes: Partial<Chat> = name ? named(name) : {};
  const login = toText(event.login);
  if (login) changes.login = login;
  if ('avatar' in event) changes.avatar = toText(event.avatar);
  if ('bio' in event) changes.bio = toText(event.bio);

  const statuses = Array.isArray(event.statuses) ? event.statuses.map(String) : undefined;
  if (statuses) changes.statuses = statuses;
  const verified = firstOf(event, 'verified', 'isVerified');
  if (verified !== undefined) changes.verified = Boolean(verified);
  const official = firstOf(event, 'official', 'isOfficial') ?? statuses?.includes('official');
  if (isOfficialAccount(firstOf(event, 'login', 'username'), userId)) changes.official = true;
  else if (official !== undefined) changes.official = Boolean(official);

  if (PROFILE_DETAIL_KEYS.some((key) => event[key] !== undefined))
    Object.assign(changes, readPublicProfileDetails(event));
  return changes;
}

/** The name, and the initials shown without a picture. */
const named = (name: string) => ({ name, initials: initialsFrom(name) });

/** Changes the private and the secret chat with this person. */
function patchChatsWith(userId: string, readChanges: (chat: Chat) => Partial<Chat>): void {
  if (!userId) return;
  const { chats } = useChatStore.getState();
  for (const chat of chats.filter(({ peerId }) => peerId === userId)) {
    const changes = readChanges(chat);
    patchChat(chat.id, changes);
    chatChanges.note(chat.id, (listed) => listed && { ...listed, ...changes });
  }
}

async function removeChats(chatIds: string[]): Promise<void> {
  for (const chatId of new Set(chatIds.filter(Boolean))) {
    useChatStore.getState().removeChat(chatId);
    invalidateMessagesCache(chatId);
    await clearChatMessageCache(chatId);
  }
}

const readIds = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : []);
