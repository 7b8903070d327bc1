/*
 * Fills the shell's profileChat from what the device holds: the signed-in user's own account
 * first, then an existing chat with the person, then the cached profile.
 */
import { findChatWith } from '../../chats/direct-chat';
import type { Chat } from '../../core/records/chat';
import { createPeerPlaceholder } from '../../core/records/peer-placeholder';
import { useAuthStore } from '../../core/stores/auth-store';
import { firstTwoLetters } from '../../core/text/initials';
import { readUserProfileCache } from '../../profile/profile-cache';
import { patchShell } from '../shell-state';

/** Shows a person's profile, at first with the known details. The panel then loads the current ones. */
export function openUserProfile(userId: string): void {
  patchShell({ profileChat: ownProfile(userId) ?? findChatWith(userId) ?? lastSeenProfile(userId) });
}

function ownProfile(userId: string): Chat | null {
  const { user } = useAuthStore.getState();
  if (user?.id !== userId) return null;
  const { username, initials, color, avatar, bio, online } = user;
  // Empty strings are skipped too: with no name and the username "ann", the profile shows "ann"
  // and, if initials are missing, takes them from it.
  const name = user.name || username || 'Мой профиль';
  const shown = { name, initials: initials || firstTwoLetters(name), color, avatar, bio, online, login: username };
  return createPeerPlaceholder(userId, shown);
}

function lastSeenProfile(userId: string): Chat {
  // Without a cached profile, seen is empty and the placeholder is made from the user id alone.
  const { peerId: _peerId, updatedAt: _updatedAt, ...seen } = readUserProfileCache(userId) ?? {};
  return createPeerPlaceholder(userId, seen);
}
