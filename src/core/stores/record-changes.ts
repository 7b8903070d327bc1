import { type Change, type Changes, createChanges, type Screen } from './changes';
import { createTurns } from './turns';

/** A removed record is undefined. */
export interface RecordChange<T> {
  change: Change<T | undefined>;
  /** For this long after the change, the service may still send older records. */
  staysMs?: number;
}

/** The user's changes to records of one kind, each under its own key. */
export function createRecordChanges<T>(screenOf: (key: string) => Screen<T | undefined>) {
  const changed = new Map<string, Changes<T | undefined>>();

  const changesOf = (key: string): Changes<T | undefined> => {
    const changes = changed.get(key) ?? createChanges(screenOf(key));
    // Forgets the records that have not changed for long. They are always the first ones.
    changed.delete(key);
    for (const [oldest, { isSettled }] of changed) {
      if (!isSettled()) break;
      changed.delete(oldest);
    }
    changed.set(key, changes);
    return changes;
  };

  const turns = createTurns();

  return {
    /**
     * Changes several records at once and tells the service with one request. All of it is undone when that fails. The
     * requests about one record follow each other.
     */
    async make<Reply>(
      keys: readonly string[],
      { change, staysMs }: RecordChange<T>,
      send: () => Promise<Reply>,
    ): Promise<Reply | undefined> {
      let request: Promise<Reply> | undefined;
      const sendOnce = () => (request ??= turns.take(keys, send));
      const [reply] = await Promise.all(keys.map((key) => changesOf(key).make(change, sendOnce, staysMs)));
      return reply;
    },
    /** Shows what the service has done already, or what it does not know. */
    confirm: (key: string, { change, staysMs }: RecordChange<T>) => changesOf(key).confirm(change, staysMs),
    /** Notes a change that is on screen already. Records that were requested earlier lack it. */
    note: (key: string, change: Change<T | undefined>) => changesOf(key).note(change),
    /** A record that was requested at the given time, with the changes confirmed after that. */
    since: (key: string, askedAt: number, record: T): T | undefined => {
      const changes = changed.get(key);
      return changes ? changes.since(askedAt, record) : record;
    },
    /** What the screen has to show when the service holds this record. */
    over: (key: string, record: T): T | undefined => {
      const changes = changed.get(key);
      return changes ? changes.over(record) : record;
    },
    /** Call this when the service has no other records than these. No change under way brings another one back. */
    keepOnly: (keys: ReadonlySet<string>): void => {
      for (const [key, changes] of changed) if (!keys.has(key)) changes.over(undefined);
    },
    forget: () => {
      changed.clear();
      turns.forget();
    },
  };
}
