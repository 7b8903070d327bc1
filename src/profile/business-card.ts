/*
 * Turns a loosely shaped person record into a typed business card. readBusinessCard looks for the
 * profile in several places, keeps the non-empty texts and leaves the opening hours to readHours,
 * which formats them day by day.
 */
import { asRecord, firstOf, firstTruthyOf, isRecord, toTrimmedString } from '../core/text/values';

/** The details of a business. Unknown fields are missing. */
export interface ProfileBusinessCard {
  description?: string;
  category?: string;
  address?: string;
  phone?: string;
  email?: string;
  website?: string;
  /** One line for each day. */
  hours?: string;
}

/** Reads the business card from a person's record; undefined when the person has no business. */
export function readBusinessCard(person: Record<string, unknown>): ProfileBusinessCard | undefined {
  // Only null or undefined moves the search on to the next place; another value ends it, and is
  // then dropped below unless it is a record.
  const profile =
    asRecord(person.business).profile ??
    firstOf(person, 'businessProfile', 'business_profile') ??
    asRecord(person.profile).business;
  if (!isRecord(profile)) return undefined;
  const textOf = (key: string) => toTrimmedString(profile[key]) || undefined;
  const email = textOf('email');
  return {
    description: textOf('description'),
    category: textOf('category'),
    address: textOf('address'),
    phone: textOf('phone'),
    email: email && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email) ? email : undefined,
    website: textOf('website'),
    hours: readHours(firstOf(profile, 'workHours', 'work_hours', 'hours')),
  };
}

/**
 * Label, name key and number key. Sunday is '0' yet stands last, because this array sets the order
 * of the lines.
 */
const DAYS = [
  ['Пн', 'mon', '1'],
  ['Вт', 'tue', '2'],
  ['Ср', 'wed', '3'],
  ['Чт', 'thu', '4'],
  ['Пт', 'fri', '5'],
  ['Сб', 'sat', '6'],
  ['Вс', 'sun', '0'],
] as const;

function readHours(value: unknown): string | undefined {
  const lines = DAYS.flatMap(([label, key, number]) => {
    const day = firstOf(asRecord(value), key, number);
    // `open` decides when it is present; otherwise the day counts as open unless `closed` is
    // truthy.
    if (!isRecord(day) || !(day.open ?? !day.closed)) return [];
    const start = toTrimmedString(firstTruthyOf(day, 'start', 'from', 'openAt', 'open_at'));
    const end = toTrimmedString(firstTruthyOf(day, 'end', 'to', 'closeAt', 'close_at'));
    // { mon: { from: '09:00', to: '18:00' } } gives "Пн: 09:00–18:00". A day that lacks either
    // time is left out.
    return start && end ? [`${label}: ${start}–${end}`] : [];
  });
  return lines.join('\n') || undefined;
}
