/**
 * When the banners above the chats are shown. Their code loads late, so the next page reads here whether it must keep
 * room for them.
 */

import { readLocalJson, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';

/** Times in milliseconds. */
export type Period = readonly [from: number, until: number];

const BANNER_PLAN = 'chat:banner-plan:';

export const planBanner = (name: string, periods: readonly Period[]): void =>
  void storeLocalValue(BANNER_PLAN + name, JSON.stringify(periods));

/** False on the first visit, before the service has answered. */
export const hasBannerPlan = (name: string): boolean => readLocalValue(BANNER_PLAN + name) !== null;

export function isBannerPlanned(name: string): boolean {
  const now = Date.now();
  const periods = readLocalJson(BANNER_PLAN + name);
  return Array.isArray(periods) && periods.some((period) => period?.[0] <= now && now < period?.[1]);
}
