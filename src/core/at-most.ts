/**
 * Runs only some tasks at the same time. The others wait in their order:
 *
 *   const twoAtATime = atMost(2);
 *   const page = await twoAtATime(() => loadPage(address));
 */
export function atMost(count: number) {
  const waiting: (() => void)[] = [];
  let running = 0;

  return async <T>(task: () => Promise<T>): Promise<T> => {
    if (running >= count) await new Promise<void>((start) => waiting.push(start));
    else running += 1;
    try {
      return await task();
    } finally {
      // The next task takes the place of this one.
      const start = waiting.shift();
      if (start) start();
      else running -= 1;
    }
  };
}
