import type { Moment } from '../moment';
import { type Change, type Changes, createChanges, type Screen, type UndoneSince } from './changes';
import { createTurns } from './turns';

/** A change of the fields `Field`. A removed record is undefined. */
export interface RecordChange<T, Field = keyof T> {
  change: Change<T | undefined>;
  /** For this long after the change, the service may still send older records. */
  staysMs?: number;
  /** Tells a newer record, in which news have undone the change, from an older one. */
  undoneSince?: UndoneSince<T | undefined>;
  /** Only for the compiler. */
  readonly [changes]?: Field;
}

declare const changes: unique symbol;

/** A change of some fields. A removed record stays removed. */
export const patched = <T, const Patch extends Partial<T>>(
  fields: (record: T) => Patch,
): RecordChange<T, keyof Patch> => ({
  change: (record) => record && { ...record, ...fields(record) },
});

export const REMOVED = { change: () => undefined };

export type RecordChanges<T, Shown = keyof T> = ReturnType<typeof createRecordChanges<T, Shown>>;

/**
 * The user's changes to records of one kind, each under its own key. `Shown` names the fields that the screen takes over: a
 * change of another one would be sent, but nobody would see it.
 */
export function createRecordChanges<T, Shown = keyof T>(screenOf: (key: string) => Screen<T | undefined>) {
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
      { change, staysMs, undoneSince }: RecordChange<T, Shown>,
      send: () => Promise<Reply>,
    ): Promise<Reply> {
      let request: Promise<Reply> | undefined;
      const sendOnce = () => (request ??= turns.take(keys, send));
      await Promise.all(keys.map((key) => changesOf(key).make(change, sendOnce, staysMs, undoneSince)));
      return sendOnce();
    },
    /**
     * Shows a change of one record for as long as the work takes. Like `make`, but the work takes its turns by itself, because
     * it may have to wait for long in between.
     */
    showWhile: <Reply>(key: string, { change }: RecordChange<T, Shown>, work: () => Promise<Reply>): Promise<Reply> =>
      changesOf(key).make(change, work),
    /** For a request of `showWhile`: it follows the other requests about the record. */
    takeTurn: turns.take,
    /** Shows what the service has done already, or what it does not know. */
    confirm: (key: string, { change, staysMs, undoneSince }: RecordChange<T, Shown>) =>
      changesOf(key).confirm(change, staysMs, undoneSince),
    /** Notes a change that is on screen already. Records that were requested earlier lack it. */
    note: (key: string, change: Change<T | undefined>) => changesOf(key).note(change),
    /** A record that was requested at the given time, with the changes confirmed after that. */
    since: (key: string, askedAt: Moment, record: T): T | undefined => {
      const changes = changed.get(key);
      return changes ? changes.since(askedAt, record) : record;
    },
    /** What the screen has to show when the service holds this record. */
    over: (key: string, record: T, askedAt?: Moment): T | undefined => {
      const changes = changed.get(key);
      return changes ? changes.over(record, askedAt) : record;
    },
    /** What the screen has to show when this device itself composes a record. */
    onTop: (key: string, record: T): T | undefined => {
      const changes = changed.get(key);
      return changes ? changes.onTop(record) : record;
    },
    /** The record as the service has it, without the changes under way. Undefined if it has not changed lately. */
    accepted: (key: string): T | undefined => changed.get(key)?.accepted(),
    /** The record that a change under way meets on the service, for requests that only toggle. */
    before: (key: string, { change }: RecordChange<T, Shown>): T | undefined => changesOf(key).before(change),
    /** Call this when the service has no other records than these. No change under way brings another one back. */
    keepOnly: (keys: ReadonlySet<string>): void => {
      for (const [key, changes] of changed) if (!keys.has(key)) changes.over(undefined);
    },
  };
}
