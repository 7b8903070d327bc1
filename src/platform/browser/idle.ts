/** Idle tasks wait no longer than this for a page that is still loading. */
const LONGEST_HOLD_MS = 3000;

let heldTasks: (() => void)[] | null = null;

/**
 * Runs a task when the page is idle, but after `timeoutMs` at the latest. Browsers without idle callbacks run the task
 * after `fallbackDelayMs`.
 */
export function runWhenIdle(task: () => void, timeoutMs = 1500, fallbackDelayMs = 80): void {
  const plan = () => {
    if (typeof requestIdleCallback === 'function') requestIdleCallback(run, { timeout: timeoutMs });
    else setTimeout(run, fallbackDelayMs);
  };
  const run = () => {
    if (heldTasks) heldTasks.push(plan);
    else task();
  };
  plan();
}

/**
 * Keeps idle tasks waiting until the returned function is called. A page that waits for the service counts as idle, but
 * tasks that begin then would delay its first content.
 */
export function holdIdleTasks(): () => void {
  const held: (() => void)[] = [];
  heldTasks = held;
  const release = () => {
    clearTimeout(timer);
    if (heldTasks !== held) return;
    heldTasks = null;
    for (const plan of held) plan();
  };
  const timer = setTimeout(release, LONGEST_HOLD_MS);
  return release;
}
