/** Readers for records of the service, where a value may stand under several names or not at all. */

/** The value when it is a record, else an empty one. */
export function asRecord(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : {};
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The first of these values that is present, be it false, 0 or empty. */
export function firstOf(record: Record<string, unknown>, ...keys: string[]): unknown {
  for (const key of keys) {
    const value = record[key];
    if (value !== undefined && value !== null) return value;
  }
  return undefined;
}

/** The first of these values that holds something. */
export function firstTruthyOf(record: Record<string, unknown>, ...keys: string[]): unknown {
  for (const key of keys) if (record[key]) return record[key];
  return undefined;
}

/** The value as text without blanks at its ends; empty for nothing, and for records and lists. */
export function toTrimmedString(value: unknown): string {
  if (value === undefined || value === null || typeof value === 'object') return '';
  return String(value).trim();
}

/** Texts as they are and numbers as texts; nothing for everything else. */
export function toText(value: unknown): string | undefined {
  if (typeof value === 'string') return value;
  return typeof value === 'number' || typeof value === 'bigint' ? String(value) : undefined;
}

/** The number that a value stands for; 0 for what is none. */
export function toNumber(value: unknown): number {
  const number = typeof value === 'object' ? 0 : Number(value);
  return Number.isFinite(number) ? number : 0;
}

/** The records of a list; none for what is no list. */
export const recordsOf = (value: unknown): Record<string, unknown>[] =>
  Array.isArray(value) ? value.filter(isRecord) : [];
