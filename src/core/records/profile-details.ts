/** The relationship and birth date that people publish in their profile. */

import { pluralRu } from '../text/plural';
import { asRecord, isRecord } from '../text/values';

export const RELATIONSHIP_STATUS_NONE = 'Не выбрано';

export const RELATIONSHIP_STATUS_OPTIONS: readonly string[] = [
  RELATIONSHIP_STATUS_NONE,
  'Не женат / не замужем',
  'Встречается',
  'Помолвлен(а)',
  'Женат / замужем',
  'Всё сложно',
  'В активном поиске',
  'Влюблён(а)',
  'В гражданском браке',
];

/**
 * These texts must match the entries of `RELATIONSHIP_STATUS_OPTIONS` exactly, since a status is
 * normalized against that list before it is looked up here.
 */
const WITH_PARTNER = new Set(['Встречается', 'Помолвлен(а)', 'Женат / замужем', 'Влюблён(а)', 'В гражданском браке']);

export function normalizeRelationshipStatus(value: unknown): string {
  const status = textOf(value);
  // The match is exact, including case. Unknown, empty and non-text values all become "Не
  // выбрано".
  return RELATIONSHIP_STATUS_OPTIONS.includes(status) ? status : RELATIONSHIP_STATUS_NONE;
}

export const canHaveRelationshipPartner = (status: unknown): boolean =>
  WITH_PARTNER.has(normalizeRelationshipStatus(status));

/** Returns "Встречается: Анна", or the status alone. */
export function formatRelationship(status: unknown, partner?: unknown): string {
  const shown = normalizeRelationshipStatus(status);
  const name = textOf(partner);
  return name && canHaveRelationshipPartner(shown) ? `${shown}: ${name}` : shown;
}

/** Converts YYYY-MM-DD or D.M.YYYY to YYYY-MM-DD. Empty when the calendar has no such day. */
export function normalizeBirthDate(value: unknown): string {
  // Cutting at "T" keeps the day as written, with no shift between time zones.
  const text = textOf(value).split('T')[0] ?? '';
  // Without a match all parts are undefined, and the text goes on unchanged to the calendar check.
  const [, day, month, year] = /^(\d{1,2})\.(\d{1,2})\.(\d{4})$/.exec(text) ?? [];
  // "5.3.1990" becomes "1990-03-05"; the padding is needed because the check accepts two-digit
  // months and days only.
  const date = day && month ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : text;
  return isCalendarDay(date) ? date : '';
}

function isCalendarDay(date: string): boolean {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(date)) return false;
  // A month such as 13 gives NaN, which must be ruled out first because `toISOString` throws on an
  // invalid date. A day that rolled over no longer matches the text it came from.
  const time = Date.parse(date);
  // `Date` turns February 30 into a day of March.
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(date);
}

/**
 * A date without a time is parsed as midnight UTC. Formatting in a zone west of it would show the
 * day before.
 */
const longDate = new Intl.DateTimeFormat('ru-RU', { day: 'numeric', month: 'long', year: 'numeric', timeZone: 'UTC' });

export function formatBirthDate(value: unknown): string {
  const date = normalizeBirthDate(value);
  return date && longDate.format(new Date(date));
}

/** Returns "5 марта 1990 г. · 35 лет". */
export function formatBirthDateWithAge(value: unknown, now = new Date()): string {
  const shown = formatBirthDate(value);
  if (!shown) return '';
  const [year = 0, month = 0, day = 0] = normalizeBirthDate(value).split('-').map(Number);
  // `getMonth` counts from 0 and the parsed month from 1, hence the added 1. Someone born on 29
  // February turns a year older on 1 March in common years.
  const isBirthdayAhead = now.getMonth() + 1 < month || (now.getMonth() + 1 === month && now.getDate() < day);
  const age = now.getFullYear() - year - (isBirthdayAhead ? 1 : 0);
  // Ages below 0 or from 150 up are left out, and the date stands alone.
  return age >= 0 && age < 150 ? `${shown} · ${age} ${pluralRu(age, 'год', 'года', 'лет')}` : shown;
}

interface PublicProfileDetails {
  relationshipStatus: string;
  relationshipPartnerUserId?: string;
  relationshipPartner?: string;
  birthDate?: string;
}

/**
 * Reads the details from the record of a person, or from that of a chat and its other person. They may stand in several
 * places.
 */
export function readPublicProfileDetails(value: unknown, peer: Record<string, unknown> = {}): PublicProfileDetails {
  const record = asRecord(value);
  // Joining both records takes as long as everything else that a long chat list needs.
  const fieldOf = (key: string) => (key in peer ? peer[key] : record[key]);
  // The peer's `profile` replaces the record's as a whole; the two are not merged.
  const profile = asRecord(peer.profile ?? record.profile);
  const personal = asRecord(fieldOf('personalProfile') ?? fieldOf('personal_profile') ?? fieldOf('personal'));
  // The order is the priority: top-level fields, then `profile`, then the personal profile.
  const sources = [fieldOf, (key: string) => profile[key], (key: string) => personal[key]];
  // Tries all keys in one source before moving to the next. `read` returns an empty string to
  // reject a value, which lets the search continue.
  const first = (keys: readonly string[], read: (value: unknown) => string): string | undefined => {
    for (const source of sources) {
      for (const key of keys) {
        const found = read(source(key));
        if (found) return found;
      }
    }
    return undefined;
  };

  const relationshipStatus = normalizeRelationshipStatus(first(STATUS_KEYS, textOf));
  // The status decides first, so a partner left in the record under a status that allows none is
  // not returned.
  const hasPartner = canHaveRelationshipPartner(relationshipStatus);
  return {
    relationshipStatus,
    relationshipPartnerUserId: hasPartner ? first(PARTNER_ID_KEYS, readUserId) : undefined,
    relationshipPartner: hasPartner ? first(PARTNER_KEYS, readPartnerName) : undefined,
    birthDate: normalizeBirthDate(first(BIRTH_DATE_KEYS, textOf)) || undefined,
  };
}

const STATUS_KEYS = ['relationshipStatus', 'relationship_status', 'maritalStatus', 'marital_status'];
/**
 * `relationship_partner` is read as an id only; the list of name keys does not contain it.
 */
const PARTNER_ID_KEYS = [
  'relationshipPartnerUserId',
  'relationship_partner_user_id',
  'relationshipPartnerId',
  'relationship_partner_id',
  'relationship_partner',
];
const PARTNER_KEYS = [
  'relationshipPartnerName',
  'relationship_partner_name',
  'relationshipPartner',
  'relationshipWith',
  'relationship_with',
  'maritalPartner',
  'marital_partner',
  'partner',
];
const BIRTH_DATE_KEYS = ['birthDate', 'birth_date', 'birthday'];

const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

function readUserId(value: unknown): string {
  // A number loses its fraction, so 42.9 gives "42". NaN and negative numbers become texts that
  // fail the digit check below.
  const id = typeof value === 'number' ? String(Math.trunc(value)) : textOf(value);
  return /^\d+$/.test(id) && Number(id) > 0 ? id : '';
}

function readPartnerName(value: unknown): string {
  // In a record the username comes before the name, and a blank field passes the choice on to the
  // next.
  if (isRecord(value)) return textOf(value.username) || textOf(value.name) || textOf(value.login);
  const name = textOf(value);
  // A text of digits alone is taken for an id, not a name, so the caller looks further.
  return /^\d+$/.test(name) ? '' : name;
}
