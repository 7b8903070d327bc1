/** Announcements for all users of the service, such as maintenance or outages. Each received entry is checked. */

import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { isRecord } from '../../core/text/values';

/**
 * Exported because the hook compares it with the key of storage events.
 */
export const SYSTEM_NOTICES_DISMISSED_KEY = 'tavolen:system-notices:dismissed';
export const SERVICE_NAME = 'chat';
const KEPT_KEY = 'tavolen:system-notices:list';
const MAX_DISMISSED = 500;
/**
 * Leaves room for every valid key: 36 characters of id, a colon and at most 16 digits of a safe
 * integer make 53.
 */
const MAX_KEY_LENGTH = 63;
const MAX_LINKS = 8;

export interface ServiceNotice {
  id: string;
  /** A higher revision shows a dismissed notice again. */
  revision: number;
  title: string;
  text: string;
  dismissible: boolean;
  links: { label: string; url: string }[];
}

/**
 * The revision is part of the key, so closing revision 1 does not hide revision 2 of the same
 * notice.
 */
export const serviceNoticeKey = ({ id, revision }: ServiceNotice): string => `${id}:${revision}`;

/** The valid notices of an answer, in their order. */
export function validateServiceNotices(list: readonly unknown[]): ServiceNotice[] {
  // The first valid entry with an id wins. An invalid entry does not reserve its id, because it is
  // skipped before the id is added.
  const ids = new Set<string>();
  const notices: (ServiceNotice & { position: number })[] = [];
  for (const entry of list) {
    const notice = readNotice(entry);
    if (!notice || ids.has(notice.id)) continue;
    ids.add(notice.id);
    notices.push(notice);
  }
  // The sort is stable, so notices with equal positions keep the order in which they came. The
  // position is needed only for this and is then removed.
  return notices.sort((one, other) => one.position - other.position).map(({ position: _order, ...notice }) => notice);
}

/**
 * One bad field rejects the whole entry, whereas a bad link is left out on its own by readLink.
 */
function readNotice(entry: unknown): (ServiceNotice & { position: number }) | null {
  if (!isRecord(entry)) return null;
  const { id, revision, service, title, text, dismissible, position, links } = entry;
  // The number of links is checked before they are read, so nine links reject the notice even if
  // some of them would be dropped. Number.isSafeInteger does not narrow the type, hence the
  // Number() calls below.
  const isSound =
    typeof id === 'string' &&
    /^[\da-f-]{36}$/i.test(id) &&
    Number.isSafeInteger(revision) &&
    Number(revision) >= 1 &&
    (service === '*' || service === SERVICE_NAME) &&
    isTextUpTo(title, 200) &&
    title.trim() !== '' &&
    isTextUpTo(text, 10_000) &&
    typeof dismissible === 'boolean' &&
    Number.isSafeInteger(position) &&
    Array.isArray(links) &&
    links.length <= MAX_LINKS;
  if (!isSound) return null;
  return {
    id,
    revision: Number(revision),
    title,
    text,
    dismissible,
    position: Number(position),
    links: links.flatMap(readLink),
  };
}

/**
 * Returns a list of one link or none, so that flatMap leaves out the bad ones.
 */
function readLink(link: unknown): ServiceNotice['links'] {
  const { label, url } = isRecord(link) ? link : {};
  // URL.canParse has to come before new URL, which throws on an address it cannot parse.
  const isSound = isTextUpTo(label, 80) && label.trim() !== '' && isTextUpTo(url, 2048) && URL.canParse(url);
  if (!isSound) return [];
  const { protocol, username, password, href } = new URL(url);
  return protocol === 'https:' && !username && !password ? [{ label, url: href }] : [];
}

const isTextUpTo = (value: unknown, length: number): value is string =>
  typeof value === 'string' && value.length <= length;

/** The last answer of the service. It shows the notices at once on the next page, which keeps their room. */
export const keepNotices = (list: readonly unknown[]): void =>
  void storeLocalValue(KEPT_KEY, list.length > 0 ? JSON.stringify(list) : null);

/**
 * The list is stored as it was received, so it passes the same checks and sorting again when it is
 * read.
 */
export function readKeptNotices(): ServiceNotice[] {
  const list = readLocalJson(KEPT_KEY);
  return Array.isArray(list) ? validateServiceNotices(list) : [];
}

/** The notices that the user has closed on this device. */
export function readDismissedNoticeKeys(): string[] {
  const stored = readLocalJson(SYSTEM_NOTICES_DISMISSED_KEY);
  const keys = Array.isArray(stored) ? stored.filter((key) => isTextUpTo(key, MAX_KEY_LENGTH)) : [];
  return keys.slice(-MAX_DISMISSED);
}

export function storeDismissedNoticeKeys(keys: readonly string[]): string[] {
  // A repeated key keeps its first place, and slice drops the oldest keys beyond the limit. The
  // caller gets the shortened list, so its state can match what was stored.
  const kept = [...new Set(keys)].slice(-MAX_DISMISSED);
  storeLocalValue(SYSTEM_NOTICES_DISMISSED_KEY, JSON.stringify(kept));
  return kept;
}
