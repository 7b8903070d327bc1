/*
 * Runs four overlapping saves against lists in memory under a fake clock, to show that saves of
 * one name take turns while other names go on.
 */
import { expect, test, vi } from 'vitest';
import { pause } from '../../platform/browser/pause';
import { saveOver } from './save-over';

test('a slow save neither undoes the next one of its record nor holds up other records, also when it fails', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  const held: Record<string, string[]> = { one: [], other: [] };
  const add = (name: string, entry: string, writingMs: number, isRefused = false) =>
    saveOver(
      name,
      async () => held[name] ?? [],
      (latest) => [...latest, entry],
      async (list) => {
        await pause(writingMs);
        if (isRefused) throw new Error('Нельзя');
        held[name] = list;
      },
    );
  const saves = [add('one', 'a', 3000), add('one', 'b', 2000, true), add('one', 'c', 1000), add('other', 'd', 1000)];
  const ends = Promise.allSettled(saves);
  await vi.advanceTimersByTimeAsync(1000);
  expect(held).toEqual({ one: [], other: ['d'] });
  // The turns of `one` take 3, 2 and 1 s, so they end at 6 s. Without turns, `c` would be written
  // first and the slower `a` would replace it with `['a']`.
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  expect((await ends).map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled', 'fulfilled']);
  expect(held.one).toEqual(['a', 'c']);
});
