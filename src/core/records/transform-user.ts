/*
 * Turns the service's answer about the signed-in user into a User. The id is the one required
 * field, because the colour and the substitute name are made from it; other gaps become undefined
 * or a default. The initials are taken from the finished name, so the name has to be settled
 * first. Helpers check the e-mail addresses and read the nested settings groups.
 */
import { initialsFrom, paletteColorFor } from '../text/initials';
import { formatPhoneNumber } from '../text/phone';
import { readWrittenText } from '../text/repair-encoding';
import { asRecord, firstOf, firstTruthyOf, isRecord, toText, toTrimmedString } from '../text/values';
import { readPublicProfileDetails } from './profile-details';
import type { User } from './user';

type ServerRecord = Record<string, unknown>;

/** Reads the signed-in user from the service's answer. Throws when the answer contains no user. */
export function transformUser(answer: unknown): User {
  const reply = asRecord(answer);
  // The user may be wrapped in a `user` field or be the answer itself.
  const record = isRecord(reply.user) ? reply.user : reply;
  const id = toText(record.id);
  // An empty id is refused like a missing one.
  if (!id) throw new Error('Invalid user response');

  // The name prefers `username`, while the handle below prefers `login`. With the username "Анна"
  // and the login "anna", the name is "Анна" and the handle "anna". With neither, user 42 is
  // called "Пользователь 42".
  const name = readWrittenText(firstTruthyOf(record, 'username', 'login')) || `Пользователь ${id}`;
  // The entries become strings before the Set removes duplicates, so 1 and "1" count as one
  // status.
  const statuses = Array.isArray(record.statuses) ? [...new Set(record.statuses.map(String))] : [];
  return {
    id,
    name,
    username: toText(firstTruthyOf(record, 'login', 'username')),
    phone: formatPhoneNumber(toText(record.phone) ?? '') || undefined,
    email: normalizeEmail(firstOf(record, 'emailPlain', 'email_plain', 'contactEmail', 'contact_email', 'email')),
    additionalEmail: normalizeEmail(firstOf(record, 'additionalEmail', 'additional_email')),
    gender: typeof record.gender === 'string' ? record.gender : undefined,
    bioLong: readWrittenText(firstOf(record, 'aboutLong', 'about_long', 'bioLong')),
    ...readProfileSettings(record),
    appVersion: toText(firstTruthyOf(record, 'appVersion', 'app_version', 'messengerVersion', 'messenger_version')),
    avatar: toText(record.avatar) || undefined,
    bio: readWrittenText(record.about) || undefined,
    initials: initialsFrom(name),
    color: paletteColorFor(id),
    // The signed-in user is online as long as the app runs.
    online: true,
    verified: statuses.includes('verified'),
    statuses,
    lastSeenAt: toText(record.lastSeenAt) || undefined,
    ...readPublicProfileDetails(record),
    publicKey: toText(record.publicKey) || undefined,
  };
}

const normalizeEmail = (value: unknown): string | undefined => {
  const email = toTrimmedString(value);
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email) ? email : undefined;
};

type ProfileSettings = Pick<User, 'social' | 'profilePermissions' | 'profileComment' | 'personalization'>;

/**
 * A group that is missing stays undefined, but a group that is present gets a default for each
 * gap. Empty `permissions` thus give "all" four times, while absent ones give no
 * `profilePermissions`.
 */
function readProfileSettings({ social, permissions, comment, personalization }: ServerRecord): ProfileSettings {
  return {
    social: isRecord(social) ? readSocialLinks(social) : undefined,
    profilePermissions: isRecord(permissions)
      ? {
          time: textOr(permissions.time, 'all'),
          message: textOr(permissions.message, 'all'),
          visible: textOr(permissions.visible, 'all'),
          mailing: textOr(permissions.mailing, 'all'),
        }
      : undefined,
    profileComment: isRecord(comment)
      ? { text: textOr(comment.text, ''), status: textOr(comment.status, 'private') }
      : undefined,
    personalization: isRecord(personalization)
      ? { type: textOr(personalization.type, 'color'), value: textOr(personalization.value, '#c9d1dc') }
      : undefined,
  };
}

function readSocialLinks(social: ServerRecord) {
  // Each link is a string, empty when there is none, as SocialLinks has no optional fields.
  const link = (...keys: string[]) => textOr(firstOf(social, ...keys), '');
  return {
    telegram: link('telegram', 'public_tg'),
    vk: link('vk', 'public_vk'),
    email: link('email', 'public_email'),
    website: link('website', 'public_site'),
    setka: link('setka', 'public_setka'),
    phone: link('phone', 'public_phone'),
  };
}

/**
 * An empty text also gets the fallback, which `??` would let through.
 */
const textOr = (value: unknown, fallback: string): string => toText(value) || fallback;
