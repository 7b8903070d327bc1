/** Runs the task for every item in order, at most `count` at a time. */
export async function runWorkers<T>(
  items: readonly T[],
  count: number,
  task: (item: T) => Promise<void>,
): Promise<void> {
  const queue = items.values();
  const work = async () => {
    for (const item of queue) await task(item);
  };
  await Promise.all(Array.from({ length: Math.min(Math.max(1, count), items.length) }, work));
}
