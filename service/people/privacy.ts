import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { hasBlocked } from './blocks.ts';
import { isContact } from './contacts.ts';
import { areFriends } from './friendships.ts';

/** The privacy settings and their defaults. */
export const PRIVACY_DEFAULTS = {
  photoVisibility: 'everyone',
  lastSeenVisibility: 'everyone',
  phoneVisibility: 'everyone',
  aboutVisibility: 'everyone',
  writeMessages: 'everyone',
  invite: 'everyone',
  callsVisibility: 'everyone',
  videoCallsVisibility: 'everyone',
  emergencyAlertsVisibility: 'nobody',
} as const;

export type PrivacyKey = keyof typeof PRIVACY_DEFAULTS;

/**
 * Whether the owner's privacy setting allows the viewer something. It never does for people whom the owner has blocked.
 * Null is a visitor without a session.
 */
export function admits(service: Service, owner: UserRow, key: PrivacyKey, viewer: UserRow | null): boolean {
  if (viewer?.id === owner.id) return true;
  if (viewer && hasBlocked(service, owner.id, viewer.id)) return false;
  const audience = owner.privacy[key] ?? PRIVACY_DEFAULTS[key];
  if (audience === 'everyone') return true;
  if (!viewer) return false;
  const friend = audience.includes('friends') && areFriends(service, owner.id, viewer.id);
  return friend || (audience.includes('contacts') && isContact(service, owner.id, viewer.id));
}
