/** Compares times of the service with those of this device, whose clock may be wrong. */

/** How far the service's clock is ahead of this one. */
let aheadMs = 0;

/** The header has whole seconds, and the answer was on its way: less than this cannot be told from the right time. */
const UNCERTAIN_MS = 2000;

/** Takes the time from the header "Date" of an answer. A service on another host may hide it from the page. */
export function hearServiceTime(date: string | null): void {
  const difference = Date.parse(date ?? '') - Date.now();
  if (!Number.isNaN(difference)) aheadMs = Math.abs(difference) < UNCERTAIN_MS ? 0 : difference;
}

/** A time of the service, by the clock of this device. */
export const toOwnTime = (time: string | number): number => new Date(time).getTime() - aheadMs;
