/** The last known profiles of people, so that profiles open at once. Each account on the device has its own. */

import type { Chat } from '../core/records/chat';
import { isPlaceholderId } from '../core/records/chat-id';
import { isDirectChat } from '../core/records/chat-rights';
import { UNKNOWN_NAME } from '../core/records/peer-placeholder';
import { patchChat, useChatStore } from '../core/stores/chat-store';
import { firstTwoLetters } from '../core/text/initials';
import { readLocalJson, storeLocalValue } from '../platform/browser/local-storage';
import { personKey } from './people-records';
import type { PeerPage } from './read-peer-profile';

interface ProfileFields extends ChatFields {
  page?: PeerPage;
}

type ChatFields = Partial<
  Pick<
    Chat,
    | 'name'
    | 'initials'
    | 'avatar'
    | 'bio'
    | 'phone'
    | 'appVersion'
    | 'login'
    | 'online'
    | 'lastSeenAt'
    | 'verified'
    | 'official'
    | 'projectOfficial'
    | 'relationshipStatus'
    | 'relationshipPartnerUserId'
    | 'relationshipPartner'
    | 'birthDate'
    | 'blockedByMe'
  >
>;

interface UserProfileSnapshot extends ProfileFields {
  peerId: string;
  name: string;
  initials: string;
  /** Milliseconds since 1970. */
  updatedAt: number;
}

/** Updates the given fields. A missing field stays as it was. A field given as `undefined` is deleted. */
export function saveUserProfileCache(userId: string, fields: ProfileFields): void {
  const stored = readUserProfileCache(userId);
  const snapshot: UserProfileSnapshot = {
    ...stored,
    ...fields,
    peerId: userId,
    name: fields.name || stored?.name || UNKNOWN_NAME,
    initials: fields.initials || stored?.initials || firstTwoLetters(fields.name || stored?.name),
    updatedAt: Date.now(),
  };
  storeLocalValue(personKey('profile', userId), JSON.stringify(snapshot));
}

export function readUserProfileCache(userId: string): UserProfileSnapshot | null {
  const snapshot = readLocalJson(personKey('profile', userId)) as UserProfileSnapshot | null;
  return snapshot?.peerId && snapshot.name ? snapshot : null;
}

// Only the service's chats tell whether their person is blocked. Without one, the device has to remember it.
useChatStore.subscribe(({ chats }, before) => {
  if (chats === before.chats) return;
  const [old, now] = withoutEqualEnds(before.chats, chats);
  const ids = new Set(now.map(({ id }) => id));
  for (const chat of old) if (!ids.has(chat.id)) rememberBlock(chat);
  for (const chat of now) {
    if (!chat.peerId || !isPlaceholderId(chat.id)) continue;
    // One that comes from this device may have been stored before the last change.
    const isNew = !old.some(({ id }) => id === chat.id);
    if (isNew) patchChat(chat.id, { blockedByMe: readUserProfileCache(chat.peerId)?.blockedByMe ?? false });
    else rememberBlock(chat);
  }
});

/** The parts in which two lists differ. Each new message changes the list, which can have thousands of chats. */
function withoutEqualEnds(before: readonly Chat[], after: readonly Chat[]): [before: Chat[], after: Chat[]] {
  let start = 0;
  while (start < before.length && before[start] === after[start]) start += 1;
  let end = 0;
  while (end < Math.min(before.length, after.length) - start && before.at(-1 - end) === after.at(-1 - end)) end += 1;
  return [before.slice(start, before.length - end), after.slice(start, after.length - end)];
}

function rememberBlock(chat: Chat): void {
  const { peerId, name, initials, blockedByMe = false } = chat;
  if (!peerId || !isDirectChat(chat)) return;
  const wasBlocked = readUserProfileCache(peerId)?.blockedByMe ?? false;
  if (blockedByMe !== wasBlocked) saveUserProfileCache(peerId, { name, initials, blockedByMe });
}
