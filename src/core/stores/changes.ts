/**
 * Shows the user's changes at once, while the service still has to accept them. The state of the service is kept apart
 * from the changes under way, and the screen shows the state with these changes applied:
 *
 *   const settings = createChanges({ read: settingsOnScreen, show: showSettings });
 *   await settings.make(withTheme('dark'), () => saveSettings({ theme: 'dark' }));
 */

import { createAnswerOrder } from '../answer-order';
import { isRecent } from '../is-recent';
import { type Moment, moment } from '../moment';
import { isSameData } from '../text/same-data';

/** Returns the new state. May run again on a later record, so it must set values and never toggle them. */
export type Change<T> = (state: T) => T;

/** Gets the state before a change. Returns whether a record has news since then that have undone the change. */
export type UndoneSince<T> = (before: T) => (record: T) => boolean;

export interface Screen<T> {
  read: () => T;
  show: (state: T) => void;
}

export interface Changes<T> {
  /**
   * Shows a change and sends it. If the service refuses the change, it disappears from the screen and the caller gets
   * the error. `staysMs` and `undoneSince` work as in `confirm`.
   */
  make: <Reply>(
    change: Change<T>,
    send: () => Promise<Reply>,
    staysMs?: number,
    undoneSince?: UndoneSince<T>,
  ) => Promise<Reply>;
  /**
   * Shows a change that the service has already made. For `staysMs`, its records may still lack the change, until the
   * first one that has it or has undone it.
   */
  confirm: (change: Change<T>, staysMs?: number, undoneSince?: UndoneSince<T>) => void;
  /** Notes a change that is on screen already. Records that were requested earlier lack it. */
  note: (change: Change<T>) => void;
  /**
   * Call this when requesting the record. The returned function shows the answer with all later changes, or drops it if
   * a later answer has overtaken it.
   */
  ask: () => (record: T) => void;
  /**
   * Adds to a record the changes that were confirmed after it was requested. Pass the result to `over` before it is shown.
   */
  since: (askedAt: Moment, record: T) => T;
  /** The state of the service, without the changes under way. */
  accepted: () => T;
  /** The state that a change under way meets on the service, for requests that only toggle. */
  before: (change: Change<T>) => T;
  /**
   * Returns what the screen must show after the service has sent this record. An answer may be older than it looks, so it
   * says when it was requested.
   */
  over: (record: T, askedAt?: Moment) => T;
  /** Adds the changes under way to a state that the caller has composed from what is on screen. */
  onTop: (state: T) => T;
  /** Whether no record can lack a change any more. */
  isSettled: () => boolean;
}

/** No answer takes longer than this. */
const LONGEST_ANSWER_MS = 120_000;

interface Made<T> {
  change: Change<T>;
  staysMs: number;
  isUndoneIn?: (record: T) => boolean;
  /** When the service has confirmed the change. Infinity while it is under way. */
  at: number;
  /** The same by the clock. */
  time: number;
}

const UNDER_WAY = { at: Infinity, time: Infinity };
const now = () => ({ at: moment(), time: Date.now() });

/** Whether the records of the service may still lack a change. */
const mayBeMissing = <T>({ at, time, staysMs }: Made<T>): boolean =>
  staysMs > 0 && (at === Infinity || isRecent(time, staysMs));

/** Whether a record may still arrive that was requested before a change. */
const mayBeOvertaken = <T>({ time }: Made<T>): boolean => isRecent(time, LONGEST_ANSWER_MS);

const hasChange = <T>(state: T, { change }: Made<T>): boolean => isSameData(change(state), state);

/** Whether two changes undo each other, so that the last one wins. */
const isOpposite = <T>(one: Change<T>, other: Change<T>, state: T): boolean =>
  !isSameData(one(other(state)), other(one(state)));

const withAll = <T>(made: readonly Made<T>[], state: T): T =>
  made.reduce((before, { change }) => change(before), state);

export function createChanges<T>({ read, show }: Screen<T>): Changes<T> {
  /** In the order in which the user made them. */
  let underWay: Made<T>[] = [];
  let confirmed: Made<T>[] = [];
  /** The state of the service while changes are under way. Without changes, the screen shows this state. */
  let held: T;
  let nextLook: ReturnType<typeof setTimeout> | undefined;
  const answers = createAnswerOrder();

  const showHeld = () => show(withAll(underWay, held));

  const hold = (made: Omit<Made<T>, 'at' | 'time'>) => {
    held = made.change(held);
    confirmed = [...confirmed.filter(mayBeOvertaken), { ...made, ...now() }];
  };

  /** `over` adds what may still be missing, and must see by itself whether a record has it. */
  const since = (askedAt: Moment, record: T): T =>
    withAll(
      confirmed.filter((made) => made.at > askedAt && !mayBeMissing(made)),
      record,
    );

  const over = (record: T, askedAt = moment()): T => {
    const lacking: Made<T>[] = [];
    for (const made of [...confirmed, ...underWay].filter(mayBeMissing)) {
      if (made.isUndoneIn?.(record)) made.staysMs = 0;
      else if (!hasChange(record, made)) lacking.push(made);
      // After a record with the change, one without it means that another device has undone it. But a record without an
      // earlier, opposite change may be older than both.
      else if (!lacking.some((earlier) => isOpposite(earlier.change, made.change, record))) made.staysMs = 0;
    }
    held = withAll(
      confirmed.filter((made) => made.at > askedAt || mayBeMissing(made)),
      record,
    );

    clearTimeout(nextLook);
    const ends = confirmed.filter(mayBeMissing).map(({ time, staysMs }) => time + staysMs);
    if (ends.length > 0) nextLook = setTimeout(() => show(over(record, askedAt)), Math.min(...ends) - Date.now());
    return withAll(underWay, held);
  };

  return {
    async make(change, send, staysMs = 0, undoneSince) {
      if (underWay.length === 0) held = read();
      const made = { change, staysMs, isUndoneIn: undoneSince?.(read()), ...UNDER_WAY };
      underWay.push(made);
      showHeld();

      try {
        const reply = await send();
        Object.assign(made, now());
        return reply;
      } catch (error) {
        underWay = underWay.filter((other) => other !== made);
        // Perhaps only the answer is lost. The next record decides, also over earlier changes.
        for (const earlier of confirmed) earlier.staysMs = 0;
        throw error;
      } finally {
        // An answered change waits for the earlier ones, so that the latest change wins.
        for (let first = underWay[0]; first && first.at < Infinity; first = underWay[0]) {
          hold(first);
          underWay.shift();
        }
        showHeld();
      }
    },
    confirm(change, staysMs = 0, undoneSince) {
      if (underWay.length === 0) held = read();
      // Two devices have changed the same at once. Nobody here knows who was last, so the next record decides, also over
      // earlier changes.
      const opposed = underWay.filter((made) => isOpposite(made.change, change, held));
      const rivals = opposed.length > 0 ? [change, ...opposed.map((made) => made.change)] : [];
      for (const made of [...confirmed, ...underWay]) {
        if (rivals.some((rival) => isOpposite(made.change, rival, held))) made.staysMs = 0;
      }
      hold({ change, staysMs: opposed.length > 0 ? 0 : staysMs, isUndoneIn: undoneSince?.(read()) });
      showHeld();
    },
    note: (change) => hold({ change, staysMs: 0 }),
    ask() {
      const askedAt = moment();
      const isNewest = answers.ask();
      return (record) => {
        if (isNewest()) show(over(record, askedAt));
      };
    },
    since,
    accepted: () => (underWay.length === 0 ? read() : held),
    before: (change) =>
      withAll(
        underWay.slice(
          0,
          underWay.findIndex((made) => made.change === change),
        ),
        held,
      ),
    over,
    onTop: (state) => withAll(underWay, state),
    isSettled: () => underWay.length === 0 && !confirmed.some((made) => mayBeOvertaken(made) || mayBeMissing(made)),
  };
}
