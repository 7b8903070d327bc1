/*
 * Checks how changes that the screen shows at once are reconciled with the answers and records of
 * the service, using a lamp as the state. `make` starts a change and leaves its request waiting in
 * `answers`, where the test accepts or refuses it in whatever order it likes. `shown` plays the
 * screen: the changes read and write it, and tests also assign it directly when a record arrives.
 * Fake timers let the tests step exactly to the end of a change's time.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { User } from '../records/user';
import { useAuthStore } from './auth-store';
import { createChanges } from './changes';
import { moment } from '../moment';

type Lamp = Record<string, boolean>;

let shown: Lamp;
/** The requests that wait for an answer, in the order of sending. */
let answers: { accept: () => void; refuse: () => void }[];

const newLamp = () => createChanges<Lamp>({ read: () => shown, show: (lamp) => (shown = lamp) });
let lamp = newLamp();

/**
 * Merges into whatever state it is given, so the same change also fits a newer record: `{ on:
 * false }` over `{ on: true, red: true }` keeps `red`.
 */
const set = (fields: Lamp) => (state: Lamp) => ({ ...state, ...fields });
/**
 * A refusal becomes the error's message instead of a rejection, so `Promise.all` can collect the
 * results of accepted and refused changes together.
 */
const make = (fields: Lamp, staysMs?: number) => {
  const send = () =>
    new Promise<void>((accept, reject) => answers.push({ accept, refuse: () => reject(new Error('Нельзя')) }));
  return lamp.make(set(fields), send, staysMs).catch((error: Error) => error.message);
};
/**
 * Sets the state directly, because `setUser` would also write to the local storage and throw for a
 * different id.
 */
const signIn = (id: string) => useAuthStore.setState({ user: { id } as User });

beforeEach(() => {
  vi.useFakeTimers();
  signIn('1');
  shown = { on: true };
  answers = [];
  lamp = newLamp();
  // Vitest runs a function returned from `beforeEach` after the test, so real timers come back
  // even if the test fails.
  return () => vi.useRealTimers();
});

// The last accepted change decides, or the initial `on: true` if there is none. With the second
// and the last refused, only the first "off" remains, so the lamp is off.
test.each<[string, refused: number[], on: boolean]>([
  ['none', [], false],
  ['the first', [0], false],
  ['the last', [2], true],
  ['the second and the last', [1, 2], false],
  ['all', [0, 1, 2], true],
])('off, on, off: with %s refused, the screen says what the service holds', async (_case, refused, on) => {
  for (const order of [
    [0, 1, 2],
    [2, 1, 0],
  ]) {
    shown = { on: true };
    answers = [];
    const changes = [false, true, false].map((value) => make({ on: value }));
    expect(shown).toEqual({ on: false });
    for (const index of order) {
      answers[index]?.[refused.includes(index) ? 'refuse' : 'accept']();
      // Lets the promise callbacks of this answer run before the next answer comes.
      await vi.advanceTimersByTimeAsync(1);
    }
    expect(await Promise.all(changes)).toEqual([0, 1, 2].map((i) => (refused.includes(i) ? 'Нельзя' : undefined)));
    expect(shown).toEqual({ on });
  }
});

test('a new record replaces the state of the service, but not the changes under way', async () => {
  const change = make({ on: false });
  shown = lamp.over({ on: true, red: true });
  expect(shown).toEqual({ on: false, red: true });
  // The refusal must fall back to the new record, not to the state before the change, which had no
  // `red`.
  answers[0]?.refuse();
  await change;
  expect(shown).toEqual({ on: true, red: true });
});

test('a record that was requested before a change does not undo it', async () => {
  const askedBefore = moment();
  const change = make({ on: false });
  answers[0]?.accept();
  await change;
  expect(lamp.since(askedBefore, { on: true })).toEqual({ on: false });
  expect(lamp.since(moment(), { on: true })).toEqual({ on: true });
});

test('a record from before a change does not count as one that has it', () => {
  const askedBefore = moment();
  lamp.confirm(set({ on: false }), 1000);
  // `since` has put the change into this old record. If `over` took that for proof from the
  // service, the next line would show the lamp on.
  expect(lamp.over(lamp.since(askedBefore, { on: true }))).toEqual({ on: false });
  expect(lamp.over({ on: true })).toEqual({ on: false });
});

test('a change and its opposite both hold against the records from before and between them', () => {
  lamp.confirm(set({ on: false }), 1000);
  lamp.confirm(set({ on: true }), 1000);
  // Neither record may end the wait early: one matches the later change, the other the earlier
  // one, and the lamp stays on for both.
  expect([lamp.over({ on: true }), lamp.over({ on: false })]).toEqual([{ on: true }, { on: true }]);
  vi.advanceTimersByTime(1000);
  expect(lamp.over({ on: false })).toEqual({ on: false });
});

test.each(['before', 'after'])(
  'another device can undo a change that the service has sent %s its answer',
  async (when) => {
    const change = make({ on: false }, 1000);
    if (when === 'before') shown = lamp.over({ on: false });
    answers[0]?.accept();
    await change;
    if (when === 'after') shown = lamp.over({ on: false });
    // No time has passed, so it is the record with `on: false` that ended the change's hold, not
    // its limit of 1000 ms.
    expect(lamp.over({ on: true })).toEqual({ on: true });
  },
);

test('a change waits neither for the proof nor for the end of an earlier one', async () => {
  lamp.confirm(set({ red: true }), 2000);
  lamp.confirm(set({ on: false }), 1000);
  // This record proves only the second change. `red` is missing from it and therefore must still
  // be held in the next line.
  lamp.over({ on: false });
  expect(lamp.over({ on: true })).toEqual({ on: true, red: true });

  lamp.confirm(set({ on: false }), 1000);
  await vi.advanceTimersByTimeAsync(1);
  shown = lamp.over({ on: true });
  // Now 1000 ms have passed since the last "off", which gives way to the record. `red` has 2000 ms
  // and stays.
  await vi.advanceTimersByTimeAsync(999);
  expect(shown).toEqual({ on: true, red: true });
});

test.each([true, false])('after opposite changes on two devices at once, the next record decides: %s', async (on) => {
  const change = make({ on: false }, 1000);
  lamp.confirm(set({ on: true }), 1000);
  answers[0]?.accept();
  await change;
  expect(lamp.over({ on })).toEqual({ on });
});

test('a change that no record brings back gives way when its time is over', async () => {
  lamp.confirm(set({ on: false }), 1000);
  await vi.advanceTimersByTimeAsync(1);
  shown = lamp.over({ on: true });
  lamp.confirm(set({ red: true }));
  // This makes 999 ms since the change, one short of its limit, so the lamp must still be off.
  await vi.advanceTimersByTimeAsync(998);
  expect(shown).toEqual({ on: false, red: true });
  await vi.advanceTimersByTimeAsync(1);
  expect(shown).toEqual({ on: true, red: true });
});

test('a record from before a change does not undo it when its time is over', async () => {
  const askedBefore = moment();
  lamp.confirm(set({ on: false }), 1000);
  // The second argument dates the record before the change, so its `on: true` must not return
  // after 1000 ms, unlike in the test above.
  shown = lamp.over({ on: true }, askedBefore);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown).toEqual({ on: false });
});

test('an answer that a later one has overtaken is dropped', () => {
  const [takeFirst, takeSecond] = [lamp.ask(), lamp.ask()];
  takeSecond({ on: false });
  takeFirst({ on: true });
  expect(shown).toEqual({ on: false });
});
