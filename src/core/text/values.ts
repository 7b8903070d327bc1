/** Readers for records of the service. A field may have several names or be missing. */

/** The value if it is a record, otherwise an empty record. */
export function asRecord(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : {};
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * The entry of a table under a key that comes from outside: an id, a code, a file name. Every plain object also has
 * inherited entries, so `table['constructor']` finds a function where nothing was stored.
 */
export const entryOf = <T>(table: Readonly<Record<string, T>>, key: string | null | undefined): T | undefined =>
  key !== undefined && key !== null && Object.hasOwn(table, key) ? table[key] : undefined;

/** The first of these fields that exists. Its value may be false, 0 or empty. */
export function firstOf(record: Record<string, unknown>, ...keys: string[]): unknown {
  for (const key of keys) {
    const value = record[key];
    if (value !== undefined && value !== null) return value;
  }
  return undefined;
}

/** The first of these fields that is not empty. */
export function firstTruthyOf(record: Record<string, unknown>, ...keys: string[]): unknown {
  for (const key of keys) if (record[key]) return record[key];
  return undefined;
}

/** The value as text without spaces around it. Empty for missing values, records and lists. */
export function toTrimmedString(value: unknown): string {
  if (value === undefined || value === null || typeof value === 'object') return '';
  return String(value).trim();
}

/** Texts and numbers as text. Undefined for everything else. */
export function toText(value: unknown): string | undefined {
  if (typeof value === 'string') return value;
  return typeof value === 'number' || typeof value === 'bigint' ? String(value) : undefined;
}

/** The value as a number. 0 if it is no number. */
export function toNumber(value: unknown): number {
  const number = typeof value === 'object' ? 0 : Number(value);
  return Number.isFinite(number) ? number : 0;
}

/**
 * The list of an answer or event: the value itself, or its field `name`. An empty list may be null, or be missing beside
 * one of the `others`. Undefined without any of these fields: half an answer must not count as "none".
 */
export function listIn(value: unknown, name: string, ...others: string[]): unknown[] | undefined {
  if (Array.isArray(value)) return value;
  const record = asRecord(value);
  const list = record[name] ?? ([name, ...others].some((field) => field in record) ? [] : undefined);
  return Array.isArray(list) ? list : undefined;
}

/** The records of a list. Empty if the value is no list. */
export const recordsOf = (value: unknown): Record<string, unknown>[] =>
  Array.isArray(value) ? value.filter(isRecord) : [];
