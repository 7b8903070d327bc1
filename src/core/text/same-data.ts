/** Whether two records, lists or plain values hold the same; an absent field and an undefined one are alike. */
export function isSameData(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a) !== Array.isArray(b)) return false;
  return hasFieldsOf(a as Fields, b as Fields) && hasFieldsOf(b as Fields, a as Fields, true);
}

type Fields = Record<string, unknown>;

function hasFieldsOf(record: Fields, other: Fields, onlyMissing = false): boolean {
  for (const key in other) {
    if (onlyMissing ? !(key in record) && other[key] !== undefined : !isSameData(record[key], other[key])) return false;
  }
  return true;
}
