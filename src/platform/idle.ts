/**
 * Runs a task when the page has nothing better to do, at the latest after `timeoutMs`.
 * Browsers without idle callbacks run it after `fallbackDelayMs`.
 */
export function runWhenIdle(task: () => void, timeoutMs = 1500, fallbackDelayMs = 80): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(() => task(), { timeout: timeoutMs });
  else setTimeout(task, fallbackDelayMs);
}
