/**
 * Shows the user's changes at once, while the service still has to accept them. The state of the service is kept apart
 * from the changes under way, and the screen shows the state with these changes applied:
 *
 *   const settings = createChanges({ read: settingsOnScreen, show: showSettings });
 *   await settings.make(withTheme('dark'), () => saveSettings({ theme: 'dark' }));
 */

import { isSameData } from '../text/same-data';

/** Returns the new state. May run again on a later record, so it must set values and never toggle them. */
export type Change<T> = (state: T) => T;

export interface Screen<T> {
  read: () => T;
  show: (state: T) => void;
}

export interface Changes<T> {
  /**
   * Shows a change and sends it. If the service refuses the change, it disappears from the screen and the caller gets
   * the error. `staysMs` works as in `confirm`.
   */
  make: <Reply>(change: Change<T>, send: () => Promise<Reply>, staysMs?: number) => Promise<Reply>;
  /** Shows a change that the service has already made. Its records may still lack the change for `staysMs`. */
  confirm: (change: Change<T>, staysMs?: number) => void;
  /** Adds to a record the changes that were confirmed after it was requested. */
  since: (askedAt: number, record: T) => T;
  /** The state of the service, without the changes under way. */
  accepted: () => T;
  /** Returns what the screen must show after the service has sent this record. */
  over: (record: T) => T;
}

/** No answer takes longer than this. */
const LONGEST_ANSWER_MS = 120_000;

interface UnderWay<T> {
  change: Change<T>;
  staysMs: number;
  isConfirmed: boolean;
}

interface Confirmed<T> {
  change: Change<T>;
  at: number;
  staysUntil: number;
}

export function createChanges<T>({ read, show }: Screen<T>): Changes<T> {
  /** In the order in which the user made them. */
  let underWay: UnderWay<T>[] = [];
  let confirmed: Confirmed<T>[] = [];
  /** The state of the service while changes are under way. Without changes, the screen shows this state. */
  let held: T;

  const showHeld = () => show(underWay.reduce((state, { change }) => change(state), held));

  const hold = (change: Change<T>, staysMs: number) => {
    const at = Date.now();
    held = change(held);
    confirmed = confirmed.filter((one) => at - one.at < LONGEST_ANSWER_MS);
    confirmed.push({ change, at, staysUntil: at + staysMs });
  };

  const since = (askedAt: number, record: T): T => {
    const now = Date.now();
    const later = confirmed.filter(({ at, staysUntil }) => at >= askedAt || now < staysUntil);
    // When the record holds all these changes, the service has caught up. Any later difference is a new change.
    const isCaughtUp = later.every(({ change }) => isSameData(change(record), record));
    if (isCaughtUp) confirmed = confirmed.filter((one) => !later.includes(one));
    return later.reduce((state, { change }) => change(state), record);
  };

  return {
    async make(change, send, staysMs = 0) {
      if (underWay.length === 0) held = read();
      const entry = { change, staysMs, isConfirmed: false };
      underWay.push(entry);
      showHeld();

      const settle = (isConfirmed: boolean) => {
        if (!underWay.includes(entry)) return;
        entry.isConfirmed = isConfirmed;
        if (!isConfirmed) underWay = underWay.filter((other) => other !== entry);
        // An answered change waits for the earlier ones, so that the latest change wins.
        for (let first = underWay[0]; first?.isConfirmed; first = underWay[0]) {
          hold(first.change, first.staysMs);
          underWay.shift();
        }
        showHeld();
      };
      try {
        const reply = await send();
        settle(true);
        return reply;
      } catch (error) {
        settle(false);
        throw error;
      }
    },
    confirm(change, staysMs = 0) {
      if (underWay.length === 0) held = read();
      hold(change, staysMs);
      showHeld();
    },
    since,
    accepted: () => (underWay.length === 0 ? read() : held),
    over(record) {
      held = since(Infinity, record);
      return underWay.reduce((state, { change }) => change(state), held);
    },
  };
}
