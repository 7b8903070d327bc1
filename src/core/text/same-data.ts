/** Whether two records, lists or plain values hold the same data. A missing field equals an undefined one. */
export function isSameData(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (Array.isArray(a)) return Array.isArray(b) && isSameList(a, b);
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null || Array.isArray(b)) return false;
  return hasFieldsOf(b, a) && Object.keys(b).every((key) => key in a || (b as Fields)[key] === undefined);
}

/** Whether two lists hold the same objects in the same order. */
export const hasSameEntries = (a: readonly unknown[], b: readonly unknown[]): boolean =>
  a.length === b.length && a.every((entry, index) => entry === b[index]);

type Fields = Record<string, unknown>;

/** Whether a record has all fields of another one with the same values. It may have more fields. */
export function hasFieldsOf(record: object, other: object): boolean {
  for (const key in other) {
    const value = (other as Fields)[key];
    const known = (record as Fields)[key];
    if (value !== known && (typeof value !== 'object' || !isSameData(value, known))) return false;
  }
  return true;
}

function isSameList(a: readonly unknown[], b: readonly unknown[]): boolean {
  if (a.length !== b.length) return false;
  for (let index = 0; index < a.length; index += 1) if (!isSameData(a[index], b[index])) return false;
  return true;
}
