/** What was last seen of people, so that their profiles open at once. */

import type { Chat } from '../core/records/chat';
import { firstTwoLetters } from '../core/text/initials';
import { readLocalJson, storeLocalValue } from '../platform/local-storage';

const PROFILE_FIELDS = [
  'avatar',
  'bio',
  'phone',
  'appVersion',
  'login',
  'online',
  'lastSeenAt',
  'verified',
  'official',
  'projectOfficial',
  'relationshipStatus',
  'relationshipPartnerUserId',
  'relationshipPartner',
  'birthDate',
] as const satisfies readonly (keyof Chat)[];

export type ProfileFields = Partial<Pick<Chat, 'name' | 'initials' | (typeof PROFILE_FIELDS)[number]>>;

export interface UserProfileSnapshot extends ProfileFields {
  peerId: string;
  name: string;
  initials: string;
  /** Milliseconds since 1970. */
  updatedAt: number;
}

const keyOf = (userId: string): string => `chat:user-profile-cache:${userId}`;

/** Adds what is known now; whatever is not given stays as it was. */
export function saveUserProfileCache(userId: string, fields: ProfileFields): void {
  const stored = readUserProfileCache(userId);
  const name = fields.name || stored?.name || 'Профиль';
  const snapshot: UserProfileSnapshot = {
    ...stored,
    peerId: userId,
    name,
    initials: fields.initials || stored?.initials || firstTwoLetters(fields.name || stored?.name),
    updatedAt: Date.now(),
  };
  const given = PROFILE_FIELDS.filter((field) => fields[field] !== undefined).map((field) => [field, fields[field]]);
  storeLocalValue(keyOf(userId), JSON.stringify({ ...snapshot, ...Object.fromEntries(given) }));
}

export function readUserProfileCache(userId: string): UserProfileSnapshot | null {
  const snapshot = readLocalJson(keyOf(userId)) as UserProfileSnapshot | null;
  return snapshot?.peerId && snapshot.name ? snapshot : null;
}
