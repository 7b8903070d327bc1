/** Merges what two services know about a person. */

import type { Chat } from '../core/records/chat';
import { isOfficialAccount } from '../core/records/official-accounts';
import { readPublicProfileDetails } from '../core/records/profile-details';
import { isProjectStaffStatus, normalizeProfileStatuses } from '../core/records/profile-statuses';
import { firstTwoLetters } from '../core/text/initials';
import { formatPhoneNumber } from '../core/text/phone';
import { readWrittenText } from '../core/text/repair-encoding';
import { readShownName } from '../core/text/shown-name';
import { asRecord, firstOf, firstTruthyOf, isRecord, toText } from '../core/text/values';
import { formatWrittenPhone } from '../core/text/written-phone';
import { type ProfileBusinessCard, readBusinessCard } from './business-card';
import { type ProfileCover, readProfileCover } from './profile-cover';

type Fields = Record<string, unknown>;

/** The details of a person that a chat also shows. */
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

/** The details that only the profile shows. */
export interface PeerPage {
  /** Shown when the person has no longer description. */
  shortInfo?: string;
  publicPhone?: string;
  /** Whether the phone number is confirmed; missing when the service does not say. */
  phoneVerified?: boolean;
  friendCount?: number;
  cover?: ProfileCover;
  social: Fields;
  business?: ProfileBusinessCard;
}

/**
 * Merges two records. `person` comes from the chat API and wins. `page` is the public page and decides only about the
 * look and the links. Without `person`, the result has only the fields of `page`, so that known details are not
 * deleted.
 */
export function readPeerProfile(person: Fields | null, page: Fields | null): PeerProfile {
  const merged: Fields = { ...page, ...person };
  for (const key of ['personalization', 'info', 'social']) merged[key] = page?.[key] ?? person?.[key];
  const social = asRecord(merged.social);
  const profile = asRecord(merged.profile);
  const name = readShownName(merged.username) || readShownName(merged.name) || undefined;
  const fields = readFields(merged, normalizeProfileStatuses([page, person].flatMap(statusesIn)));
  const publicPhone = formatWrittenPhone(toText(social.public_phone)) || undefined;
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

/** Each service knows only some of the statuses. */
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

/** Some records have the login in the field of the name, others the display name. */
const loginLike = (value: unknown): string | undefined =>
  typeof value === 'string' && /^[\w.-]+$/.test(value) ? value : undefined;

/** The format that chats use too, so that the number does not change when the profile loads. */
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
