/*
 * Checks the order in which `atMost` starts its tasks, by ending each one by hand.
 */
import { expect, test } from 'vitest';
import { atMost } from './at-most';

test('only some tasks run at once, the nearest first, and a failed one makes room too', async () => {
  const twoAtATime = atMost(2);
  const distances = [3, 1, 2, 1];
  const started: number[] = [];
  const ends: ((error?: Error) => void)[] = [];
  const results = distances.map((_, index) =>
    twoAtATime(
      () => {
        started.push(index);
        return new Promise<number>((resolve, reject) => {
          ends[index] = (error) => (error ? reject(error) : resolve(index));
        });
      },
      () => distances[index] ?? 0,
    ),
  );
  // Tasks 1 and 3 share the smallest distance, 1, and take both places.
  await expect.poll(() => started).toEqual([1, 3]);
  // Distances are measured again for each free place, so task 0, now at 0, overtakes task 2 at 2.
  distances[0] = 0;
  ends[1]?.(new Error('no answer'));
  await expect(results[1]).rejects.toThrow('no answer');
  await expect.poll(() => started).toEqual([1, 3, 0]);
  ends[0]?.();
  await expect.poll(() => started).toEqual([1, 3, 0, 2]);
  ends[2]?.();
  ends[3]?.();
  expect(await Promise.all([results[0], results[2], results[3]])).toEqual([0, 2, 3]);
});
