import { findChatWith } from '../../chats/direct-chat';
import { readPeerRecord } from '../../core/api/people-api';
import type { Chat } from '../../core/records/chat';
import { createPeerPlaceholder } from '../../core/records/peer-placeholder';
import { readPublicProfileDetails } from '../../core/records/profile-details';
import { useAuthStore } from '../../core/stores/auth-store';
import { firstTwoLetters } from '../../core/text/initials';
import { toText } from '../../core/text/values';
import { type ProfileFields, readUserProfileCache, saveUserProfileCache } from '../../profile/profile-cache';
import { hasPanel } from '../screens';
import { patchShell, readShell } from '../shell-state';
import { openChatWith } from './open-person';
import { readShownName } from '../../core/text/shown-name';

/** Shows what a person tells about themselves; where no panel can, the chat with them. */
export function openUserProfile(userId: string): void {
  if (!hasPanel('profile')) return openChatWith(userId);
  const chat = findChatWith(userId);
  patchShell({ profileChat: chat ?? ownProfile(userId) ?? lastSeenProfile(userId) });
  if (!chat) void refreshProfile(userId);
}

function ownProfile(userId: string): Chat | null {
  const { user } = useAuthStore.getState();
  if (user?.id !== userId) return null;
  const { username, initials, color, avatar, bio, online } = user;
  const name = user.name || username || 'Мой профиль';
  const shown = { name, initials: initials || firstTwoLetters(name), color, avatar, bio, online, login: username };
  return createPeerPlaceholder(userId, shown);
}

function lastSeenProfile(userId: string): Chat {
  const { peerId: _peerId, updatedAt: _updatedAt, ...seen } = readUserProfileCache(userId) ?? {};
  return createPeerPlaceholder(userId, seen);
}

async function refreshProfile(userId: string): Promise<void> {
  try {
    const fields = readProfileFields(await readPeerRecord(userId));
    saveUserProfileCache(userId, fields);
    const { profileChat } = readShell();
    const known = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
    if (profileChat?.peerId === userId) patchShell({ profileChat: { ...profileChat, ...known } });
  } catch {
    // The profile stays as it was last seen.
  }
}

function readProfileFields(record: Record<string, unknown>): ProfileFields {
  const name = readShownName(record.username) || readShownName(record.name);
  return {
    name,
    initials: name && firstTwoLetters(name),
    avatar: toText(record.avatar),
    bio: toText(record.about ?? record.bio),
    online: typeof record.online === 'boolean' ? record.online : undefined,
    login: toText(record.login) || toText(record.username),
    ...readPublicProfileDetails(record),
  };
}
