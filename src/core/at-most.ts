/**
 * Runs only some tasks at the same time. Of the waiting tasks, the one with the smallest distance is the next:
 *
 *   const twoAtATime = atMost(2);
 *   const page = await twoAtATime(() => loadPage(address), () => distanceToReader(card));
 */
export function atMost(count: number) {
  const waiting = new Map<() => void, () => number>();
  let running = 0;

  const startNext = () => {
    while (running < count && waiting.size > 0) {
      const distances = [...waiting].map(([start, distance]) => ({ start, distance: distance() }));
      const { start } = distances.reduce((nearest, task) => (task.distance < nearest.distance ? task : nearest));
      waiting.delete(start);
      running += 1;
      start();
    }
  };

  return async <T>(task: () => Promise<T>, distance: () => number): Promise<T> => {
    await new Promise<void>((start) => {
      waiting.set(start, distance);
      // Tasks that come together are compared before the first one starts.
      setTimeout(startNext);
    });
    try {
      return await task();
    } finally {
      running -= 1;
      startNext();
    }
  };
}
