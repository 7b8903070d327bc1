/** Compares times of the service with those of this device, whose clock may be wrong. */

/** How far the service's clock is ahead of this one. */
let aheadMs = 0;

/** Takes the time from the header "Date" of an answer. A service on another host may hide it from the page. */
export function hearServiceTime(date: string | null): void {
  const time = Date.parse(date ?? '');
  if (!Number.isNaN(time)) aheadMs = time - Date.now();
}

/** A time of the service, by the clock of this device. */
export const toOwnTime = (time: string): number => Date.parse(time) - aheadMs;
