/** Converts the business settings between the format of the page and that of the service. */

import { mergeLists } from '../core/list-edits';
import type { Attachment } from '../core/records/message';
import { isSameData } from '../core/text/same-data';
import { asRecord, isRecord, recordsOf, toText } from '../core/text/values';

/** The week begins with Monday. */
export const BUSINESS_DAY_KEYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const;
export const BUSINESS_DAY_LABELS = ['Пн', 'Вт', 'Ср', 'Чт', 'Пт', 'Сб', 'Вс'] as const;

type BusinessDay = (typeof BUSINESS_DAY_KEYS)[number];

/** Times such as "09:00". */
export interface DayHours {
  open: boolean;
  start: string;
  end: string;
}

export type WorkHours = Record<BusinessDay, DayHours>;

const WORKDAY: DayHours = { open: true, start: '09:00', end: '18:00' };
const DAY_OFF: DayHours = { open: false, start: '10:00', end: '16:00' };

export const DEFAULT_WORK_HOURS: WorkHours = {
  mon: WORKDAY,
  tue: WORKDAY,
  wed: WORKDAY,
  thu: WORKDAY,
  fri: WORKDAY,
  sat: DAY_OFF,
  sun: DAY_OFF,
};

const PROFILE_FIELDS = ['description', 'category', 'address', 'phone', 'website'] as const;

export type BusinessProfile = Record<(typeof PROFILE_FIELDS)[number], string>;

export interface AutoReply {
  enabled: boolean;
  text: string;
}

export interface QuickReplyDraft {
  /** The reply from the service, with fields that the page does not know. */
  stored?: Record<string, unknown>;
  /** Begins with a slash. */
  shortcut: string;
  text: string;
  attachments: Attachment[];
}

export interface BusinessDraft {
  profile: BusinessProfile;
  hasHours: boolean;
  hours: WorkHours;
  greeting: AutoReply;
  away: AutoReply;
  quickReplies: QuickReplyDraft[];
}

const GREETING = 'Здравствуйте! Мы ответим вам в ближайшее время.';
const AWAY = 'Сейчас не работаем. Напишем как только вернёмся!';

export function readBusinessDraft(settings: Record<string, unknown>): BusinessDraft {
  const profile = asRecord(settings.profile);
  const hours = asRecord(profile.workHours);
  return {
    profile: Object.fromEntries(
      PROFILE_FIELDS.map((field) => [field, toText(profile[field]) ?? '']),
    ) as BusinessProfile,
    hasHours: Object.keys(hours).length > 0,
    hours: readHours(hours),
    greeting: readAutoReply(settings.greeting, GREETING),
    away: readAutoReply(settings.away, AWAY),
    quickReplies: recordsOf(settings.quickReplies).map(readQuickReply),
  };
}

/**
 * Lays the changes between two states of the form over settings that another device may have changed meanwhile. In a
 * field that both have changed, the form wins. Of a quick reply that both have changed, both versions stay.
 */
export function rebaseDraft(before: BusinessDraft, now: BusinessDraft, latest: BusinessDraft): BusinessDraft {
  const replies = mergeLists(before.quickReplies, now.quickReplies, latest.quickReplies, keyOfReply);
  // A device that switches the hours off deletes them all.
  const areHoursKept = !latest.hasHours && !isSameData(now.hours, before.hours);
  return {
    ...(rebaseFields(before, now, latest) as BusinessDraft),
    ...(areHoursKept && { hasHours: now.hasHours, hours: now.hours }),
    quickReplies: replies.map((reply) => findReply(reply, latest) ?? { ...reply, stored: findReplaced(reply, latest) }),
  };
}

/** The service may number its replies anew at each save, so they are known by what the user sees. */
export const keyOfReply = ({ shortcut, text, attachments }: QuickReplyDraft): string =>
  JSON.stringify([shortcut, text, attachments.map(({ url }) => url)]);

/** The complete settings to save. Fields that the page does not show stay unchanged. */
export function toBusinessSettings(draft: BusinessDraft, latest: Record<string, unknown>): Record<string, unknown> {
  const { profile, hasHours, hours, greeting, away, quickReplies } = draft;
  return {
    ...latest,
    profile: { ...asRecord(latest.profile), ...profile, workHours: hasHours ? hours : {} },
    greeting: { ...asRecord(latest.greeting), ...greeting },
    away: { ...asRecord(latest.away), ...away },
    quickReplies: quickReplies.map(({ stored, shortcut, text, attachments }) => ({
      ...stored,
      shortcut: shortcut.replace(/^\//, ''),
      text,
      attachments,
    })),
  };
}

/** Whether a quick reply has a shortcut and some content. */
export const isWholeReply = ({ shortcut, text, attachments }: QuickReplyDraft): boolean =>
  withoutSlash(shortcut) !== '' && (text.trim() !== '' || attachments.length > 0);

/** The reply in the format of the list: trimmed, and with a slash. */
export const tidyReply = (reply: QuickReplyDraft): QuickReplyDraft => ({
  ...reply,
  shortcut: withSlash(reply.shortcut.trim()),
  text: reply.text.trim(),
});

const withoutSlash = (shortcut: string): string => shortcut.trim().replace(/^\//, '');
const withSlash = (shortcut: string): string => `/${shortcut.replace(/^\//, '')}`;

function rebaseFields(before: unknown, now: unknown, latest: unknown): unknown {
  if (!isRecord(now)) return now === before ? latest : now;
  const [old, others] = [asRecord(before), asRecord(latest)];
  return Object.fromEntries(
    Object.entries(now).map(([name, value]) => [name, rebaseFields(old[name], value, others[name])]),
  );
}

const findReply = (reply: QuickReplyDraft, { quickReplies }: BusinessDraft): QuickReplyDraft | undefined =>
  quickReplies.find((one) => keyOfReply(one) === keyOfReply(reply));

/** The record that an edited reply replaces on the service. Missing for a new reply. */
const findReplaced = ({ stored }: QuickReplyDraft, latest: BusinessDraft): QuickReplyDraft['stored'] =>
  stored && findReply(readQuickReply(stored), latest)?.stored;

const readQuickReply = (stored: Record<string, unknown>): QuickReplyDraft => ({
  stored,
  shortcut: withSlash(toText(stored.shortcut) ?? ''),
  text: toText(stored.text) ?? '',
  attachments: recordsOf(stored.attachments) as unknown as Attachment[],
});

function readHours(stored: Record<string, unknown>): WorkHours {
  const hours = { ...DEFAULT_WORK_HOURS };
  for (const day of BUSINESS_DAY_KEYS) {
    const given = stored[day];
    if (!isRecord(given)) continue;
    const { start, end } = WORKDAY;
    hours[day] = { open: Boolean(given.open), start: toText(given.start) || start, end: toText(given.end) || end };
  }
  return hours;
}

function readAutoReply(value: unknown, usual: string): AutoReply {
  const { enabled, text } = asRecord(value);
  return { enabled: Boolean(enabled), text: toText(text) || usual };
}
