/**
 * What the user changes stands on the screen at once; the service confirms or refuses it later. What the service holds
 * is kept apart from the changes that are on their way to it. The screen shows the first with the second on top:
 *
 *   const settings = createChanges({ read: settingsOnScreen, show: showSettings });
 *   await settings.make(withTheme('dark'), () => saveSettings({ theme: 'dark' }));
 */

import { isSameData } from '../text/same-data';
import { watchSignedInUser } from './signed-in-user';

/** Makes the new state of the old one. It may do so again with a later record: it sets things, and never toggles them. */
export type Change<T> = (state: T) => T;

export interface Screen<T> {
  read: () => T;
  show: (state: T) => void;
}

export interface Changes<T> {
  /**
   * Shows a change and sends it. When the service refuses it, it disappears from the screen, and the failure goes to
   * the caller. `staysMs` as for `confirm`.
   */
  make: <Reply>(change: Change<T>, send: () => Promise<Reply>, staysMs?: number) => Promise<Reply>;
  /** Shows what the service has done already. For `staysMs` its records may still be older than that. */
  confirm: (change: Change<T>, staysMs?: number) => void;
  /** A record that was asked for at some time, with what was confirmed after that. */
  since: (askedAt: number, record: T) => T;
  /** What the screen has to show now that the service holds this record. */
  over: (record: T) => T;
}

/** No answer is on its way for longer. */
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
  let isOwner = watchSignedInUser();
  /** In the user's order. */
  let underWay: UnderWay<T>[] = [];
  let confirmed: Confirmed<T>[] = [];
  /** What the service holds while changes are under way. Without any, the screen shows just that. */
  let held: T;

  /** Nothing of one account reaches the next. */
  const forgetOthers = () => {
    if (isOwner()) return;
    isOwner = watchSignedInUser();
    underWay = [];
    confirmed = [];
  };

  const showHeld = () => show(underWay.reduce((state, { change }) => change(state), held));

  const hold = (change: Change<T>, staysMs: number) => {
    const at = Date.now();
    held = change(held);
    confirmed = confirmed.filter((one) => at - one.at < LONGEST_ANSWER_MS);
    confirmed.push({ change, at, staysUntil: at + staysMs });
  };

  const since = (askedAt: number, record: T): T => {
    forgetOthers();
    const now = Date.now();
    const later = confirmed.filter(({ at, staysUntil }) => at >= askedAt || now < staysUntil);
    const state = later.reduce((before, { change }) => change(before), record);
    // Now that the service says the same, whatever differs later is news.
    if (later.length > 0 && isSameData(state, record)) confirmed = [];
    return state;
  };

  return {
    async make(change, send, staysMs = 0) {
      forgetOthers();
      if (underWay.length === 0) held = read();
      const entry = { change, staysMs, isConfirmed: false };
      underWay.push(entry);
      showHeld();

      const settle = (isConfirmed: boolean) => {
        forgetOthers();
        if (!underWay.includes(entry)) return;
        entry.isConfirmed = isConfirmed;
        if (!isConfirmed) underWay = underWay.filter((other) => other !== entry);
        // A change that is answered before an earlier one waits for it: the later one has to win.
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
      forgetOthers();
      if (underWay.length === 0) held = read();
      hold(change, staysMs);
      showHeld();
    },
    since,
    over(record) {
      held = since(Infinity, record);
      return underWay.reduce((state, { change }) => change(state), held);
    },
  };
}
