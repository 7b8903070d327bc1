/**
 * Runs a task when the page is idle, but after `timeoutMs` at the latest. Browsers without idle callbacks run the task
 * after `fallbackDelayMs`.
 */
export function runWhenIdle(task: () => void, timeoutMs = 1500, fallbackDelayMs = 80): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(() => task(), { timeout: timeoutMs });
  else setTimeout(task, fallbackDelayMs);
}
