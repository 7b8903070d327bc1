/** What two services tell about a person, put together. */

import type { Chat } from '../core/records/chat';
import { isOfficialAccount } from '../core/records/official-accounts';
import { readPublicProfileDetails } from '../core/records/profile-details';
import { isProjectStaffStatus, normalizeProfileStatuses } from '../core/records/profile-statuses';
import { firstTwoLetters } from '../core/text/initials';
import { formatPhoneNumber } from '../core/text/phone';
import { readWrittenText } from '../core/text/repair-encoding';
import { readShownName } from '../core/text/shown-name';
import { asRecord, firstOf, firstTruthyOf, isRecord, toText } from '../core/text/values';
import { type ProfileBusinessCard, readBusinessCard } from './business-card';
import { type ProfileCover, readProfileCover } from './profile-cover';

type Fields = Record<string, unknown>;

/** What a chat with the person shows of them. */
type PeerFields = Partial<
  Pick<
    Chat,
    | 'avatar'
    | 'bio'
    | 'phone'
    | 'login'
    | 'online'
    | 'lastSeenAt'
    | 'verified'
    | 'statuses'
    | 'official'
    | 'projectOfficial'
    | 'appVersion'
    | 'relationshipStatus'
    | 'relationshipPartnerUserId'
    | 'relationshipPartner'
    | 'birthDate'
  >
>;

export interface PeerProfile extends PeerPage {
  name?: string;
  initials?: string;
  fields: PeerFields;
}

/** What only the profile of a person shows. */
export interface PeerPage {
  /** Shown where the person tells no more of themselves. */
  shortInfo?: string;
  publicPhone?: string;
  /** Whether the phone number is confirmed, where the service says so. */
  phoneVerified?: boolean;
  friendCount?: number;
  cover?: ProfileCover;
  social: Fields;
  business?: ProfileBusinessCard;
}

/**
 * `person` is the record of the chat API, which knows best; `page` is the public page, whose own matters are its look
 * and its links. Without the first, only what is there is told: the rest may well be known from before.
 */
export function readPeerProfile(person: Fields | null, page: Fields | null): PeerProfile {
  const merged: Fields = { ...page, ...person };
  for (const key of ['personalization', 'info', 'social']) merged[key] = page?.[key] ?? person?.[key];
  const social = asRecord(merged.social);
  const profile = asRecord(merged.profile);
  const name = readShownName(merged.username) || readShownName(merged.name) || undefined;
  const fields = readFields(merged, normalizeProfileStatuses([page, person].flatMap(statusesIn)));
  const publicPhone = phoneOf(social.public_phone);
  return {
    name,
    initials: name && firstTwoLetters(name),
    fields: person ? fields : withoutGaps(fields),
    shortInfo: toText(asRecord(merged.info).short) || undefined,
    publicPhone,
    phoneVerified: readPhoneVerified(merged, Boolean(fields.phone || publicPhone)),
    friendCount: toText(merged.friend_count) === undefined ? undefined : Number(merged.friend_count),
    cover: readProfileCover(merged),
    social,
    business: readBusinessCard({ ...merged, profile }),
  };
}

/** Each service knows some of them. */
const statusesIn = (record: Fields | null): unknown[] => {
  const profile = asRecord(record?.profile);
  return [record?.statuses, record?.status, profile.statuses, profile.status];
};

function readFields(merged: Fields, statuses: string[]): PeerFields {
  const profile = asRecord(merged.profile);
  const presence = asRecord(merged.presence);
  const online = presence.online ?? merged.online;
  const lastSeenAt = firstOf(presence, 'lastSeenAt', 'last_seen_at') ?? firstOf(merged, 'lastSeenAt', 'last_seen_at');
  const login = toText(merged.login) || loginLike(merged.username);
  const version = firstTruthyOf(merged, 'appVersion', 'app_version', 'messengerVersion', 'messenger_version');
  return {
    avatar: toText(firstTruthyOf(merged, 'avatar', 'avatarUrl', 'avatar_url')),
    bio: readWrittenText(firstTruthyOf(merged, 'bio', 'about') || profile.bio) || undefined,
    phone: phoneOf(firstTruthyOf(merged, 'phone', 'phone_number') || profile.phone),
    login,
    online: Boolean(online),
    lastSeenAt: online ? undefined : toText(lastSeenAt),
    verified: Boolean(
      firstOf(merged, 'verified', 'isVerified') ??
      asRecord(merged.status).verification ??
      statuses.includes('verified'),
    ),
    statuses,
    official: isOfficialAccount(login, merged.id) || Boolean(merged.official),
    projectOfficial: isProjectStaffStatus(statuses),
    appVersion: toText(version),
    ...readPublicProfileDetails(merged),
  };
}

/** Some records carry the login as the user's name, others what people call them. */
const loginLike = (value: unknown): string | undefined =>
  typeof value === 'string' && /^[\w.-]+$/.test(value) ? value : undefined;

/** As chats show it: the number stands still when the profile arrives. */
const phoneOf = (value: unknown): string | undefined => formatPhoneNumber(toText(value) ?? '') || undefined;

function readPhoneVerified(merged: Fields, hasPhone: boolean): boolean | undefined {
  const given = firstOf(merged, 'hasPhone', 'has_phone', 'phoneVerified', 'phone_verified');
  if (given !== undefined) return Boolean(given);
  return hasPhone || undefined;
}

const isEmpty = (value: unknown): boolean =>
  !value || (Array.isArray(value) && value.length === 0) || (isRecord(value) && Object.keys(value).length === 0);

const withoutGaps = (fields: PeerFields): PeerFields =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => !isEmpty(value)));
