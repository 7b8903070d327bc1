import { useEffect, useState } from 'react';
import { preloadAuthorCount } from '../chatlist/use-header-stories';
import { preloadBirthdays } from '../contacts/friends/load-birthdays';
import { preloadBroadcasts } from '../notifications/broadcasts/load-broadcasts';
import { hasBannerPlan, planBanner } from '../ui/layers/banner-plan';

/** The chats wait no longer than this for what stands above them. */
const PATIENCE_MS = 1000;

/**
 * Whether it is known how much room the stories and banners above the chats need. On the first visit, the service is
 * asked for them together with the chats, which would otherwise move away under the pointer.
 */
export function useKnownRoom(isListLoading: boolean): boolean {
  const [isKnown, setKnown] = useState(() => hasBannerPlan('broadcasts'));

  useEffect(() => {
    if (isKnown) return;
    const asked = [preloadAuthorCount(), preloadBroadcasts(), preloadBirthdays()];
    void Promise.allSettled(asked).then(() => setKnown(true));
  }, [isKnown]);

  useEffect(() => {
    if (isKnown || isListLoading) return;
    const timer = setTimeout(() => setKnown(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [isKnown, isListLoading]);

  useEffect(() => {
    // A service without banners must not delay the next visit.
    if (isKnown && !hasBannerPlan('broadcasts')) planBanner('broadcasts', []);
  }, [isKnown]);

  return isKnown;
}
