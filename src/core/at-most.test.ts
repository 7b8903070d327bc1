import { expect, test } from 'vitest';
import { atMost } from './at-most';

test('only some tasks run at once, in their order, and a failed one makes room too', async () => {
  const twoAtATime = atMost(2);
  const started: number[] = [];
  const ends: ((error?: Error) => void)[] = [];
  const results = [0, 1, 2, 3].map((index) =>
    twoAtATime(() => {
      started.push(index);
      return new Promise<number>((resolve, reject) => {
        ends[index] = (error) => (error ? reject(error) : resolve(index));
      });
    }),
  );
  expect(started).toEqual([0, 1]);
  ends[1]?.(new Error('no answer'));
  await expect(results[1]).rejects.toThrow('no answer');
  await expect.poll(() => started).toEqual([0, 1, 2]);
  ends[2]?.();
  await expect.poll(() => started).toEqual([0, 1, 2, 3]);
  ends[0]?.();
  ends[3]?.();
  expect(await Promise.all([results[0], results[2], results[3]])).toEqual([0, 2, 3]);
});
