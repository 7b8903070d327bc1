/** Changes to lists that other devices change too. */

/** The list with or without an entry. An entry that is already there keeps its place. */
export function withEntry<T>(list: readonly T[], entry: T, isInside: boolean): T[] {
  if (!isInside) return list.filter((other) => other !== entry);
  return list.includes(entry) ? [...list] : [...list, entry];
}

/**
 * Brings together a list that was changed here (`before` and `now`) and elsewhere (`latest`). Whatever was added or
 * deleted on one side is so in the result. Entries with the same key are the same, so a changed entry counts as a new one
 * in place of the old: if both sides have changed it, both versions stay.
 */
export function mergeLists<T>(
  before: readonly T[],
  now: readonly T[],
  latest: readonly T[],
  keyOf: (entry: T) => unknown,
): T[] {
  const [known, own, others] = [before, now, latest].map((list) => new Set(list.map(keyOf))) as [
    Set<unknown>,
    Set<unknown>,
    Set<unknown>,
  ];
  return [
    ...now.filter((entry) => !known.has(keyOf(entry)) || others.has(keyOf(entry))),
    ...latest.filter((entry) => !known.has(keyOf(entry)) && !own.has(keyOf(entry))),
  ];
}
