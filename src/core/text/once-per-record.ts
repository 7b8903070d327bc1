/**
 * Remembers what was worked out about a record. Records never change, they are replaced: a list of thousands pays
 * only for those that are new.
 */
export function oncePerRecord<Entry extends object, Result>(work: (entry: Entry) => Result): (entry: Entry) => Result {
  const results = new WeakMap<Entry, { result: Result }>();
  return (entry) => {
    const known = results.get(entry);
    if (known) return known.result;
    const result = work(entry);
    results.set(entry, { result });
    return result;
  };
}
