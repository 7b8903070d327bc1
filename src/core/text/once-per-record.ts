/**
 * Remembers a result for each record. Records are never changed, only replaced, so a long list computes only its new
 * ones.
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
