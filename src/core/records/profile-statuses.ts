/** Words that the service attaches to people and chats, such as "verified" or a role in the project. */

import { isRecord } from '../text/values';

const MAX_DEPTH = 3;

/** The distinct status words. The service sends them as texts, lists or records. */
export function normalizeProfileStatuses(value: unknown): string[] {
  const keys = ['name', 'status', 'statuses', 'code', 'slug', 'key', 'type'];
  const words = collectStatuses(value, keys).map((status) => status.split(/\s+/)[0] ?? '');
  return [...new Set(words)];
}

const STAFF = new Set(['admin', 'owner', 'founder']);

export const isProjectStaffStatus = (value: unknown): boolean =>
  collectStatuses(value, ['name', 'status', 'statuses']).some((status) => STAFF.has(status));

function collectStatuses(value: unknown, keys: readonly string[], depth = 0, found: string[] = []): string[] {
  if (value === undefined || value === null || depth > MAX_DEPTH) return found;
  if (Array.isArray(value)) {
    for (const entry of value) collectStatuses(entry, keys, depth + 1, found);
  } else if (isRecord(value)) {
    for (const key of keys) collectStatuses(value[key], keys, depth + 1, found);
  } else {
    const statuses = String(value).toLowerCase().split(',');
    found.push(...statuses.map((status) => status.trim()).filter(Boolean));
  }
  return found;
}
