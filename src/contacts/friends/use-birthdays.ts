import { useQuery } from '@tanstack/react-query';
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { ownKey } from '../../core/api/query-client';
import { nextMidnight } from '../../core/text/times';
import { useNow } from '../../ui/hooks/use-now';
import { planBanner } from '../../ui/layers/banner-plan';
import { hideBirthdays, pickTodaysBirthdays, planBirthdays, readHiddenUntil } from './birthdays';
import type { FriendBirthday } from './friends-api';
import { loadBirthdays, readKeptBirthdays } from './load-birthdays';

const NONE: FriendBirthday[] = [];
/** A timer may fire slightly early. Without this margin it could still find the old day. */
const AFTER_MIDNIGHT_MS = 100;

/** Today's birthdays. They are loaded again at midnight and when the user returns to the page. */
export function useTodaysBirthdays(hiddenUntil: number, onRefresh: () => void): FriendBirthday[] {
  const [now, setNow] = useState(() => new Date());
  const { data, refetch } = useQuery({
    queryKey: ownKey('friends-birthdays'),
    queryFn: loadBirthdays,
    initialData: readKeptBirthdays,
    initialDataUpdatedAt: 0,
    refetchOnWindowFocus: false,
  });
  const refresh = useEffectEvent(() => {
    setNow(new Date());
    onRefresh();
    void refetch();
  });

  useEffect(() => {
    const timer = setTimeout(() => refresh(), nextMidnight(now) + AFTER_MIDNIGHT_MS - Date.now());
    const handleVisibility = () => {
      if (document.visibilityState === 'visible') refresh();
    };
    document.addEventListener('visibilitychange', handleVisibility);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', handleVisibility);
    };
  }, [now]);

  useEffect(() => {
    if (data) planBanner('birthdays', planBirthdays(data.birthdays, now, hiddenUntil));
  }, [data, now, hiddenUntil]);

  return pickTodaysBirthdays(data?.birthdays ?? NONE, now);
}

/** The time until which the user has hidden the birthdays; 0 when they are not hidden. They appear again by themselves. */
export function useHiddenBirthdays(userId: string): { hiddenUntil: number; hide: () => void } {
  const [until, setUntil] = useState(() => readHiddenUntil(userId, Date.now()));
  const now = useNow(useCallback((time) => (until > time.getTime() ? until : Infinity), [until])).getTime();
  return { hiddenUntil: until > now ? until : 0, hide: () => setUntil(hideBirthdays(userId, Date.now())) };
}
