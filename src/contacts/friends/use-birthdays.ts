import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { ownKey } from '../../core/api/query-client';
import { hideBirthdays, msUntilMidnight, pickTodaysBirthdays, readHiddenUntil } from './birthdays';
import { type FriendBirthday, friendsApi } from './friends-api';

const NONE: FriendBirthday[] = [];
/** Clocks are never quite exact. */
const AFTER_MIDNIGHT_MS = 100;

/** Today's birthdays, asked for anew at midnight and whenever the page is looked at again. */
export function useTodaysBirthdays(onRefresh: () => void): FriendBirthday[] {
  const [now, setNow] = useState(() => new Date());
  const { data, refetch } = useQuery({
    queryKey: ownKey('friends-birthdays'),
    queryFn: friendsApi.getFriendBirthdays,
    refetchOnWindowFocus: false,
  });
  const refresh = useEffectEvent(() => {
    setNow(new Date());
    onRefresh();
    void refetch();
  });

  useEffect(() => {
    const timer = setTimeout(() => refresh(), msUntilMidnight(now) + AFTER_MIDNIGHT_MS);
    const handleVisibility = () => {
      if (document.visibilityState === 'visible') refresh();
    };
    document.addEventListener('visibilitychange', handleVisibility);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', handleVisibility);
    };
  }, [now]);

  return pickTodaysBirthdays(data?.birthdays ?? NONE, now);
}

/** Whether the user has put the birthdays aside; they come back by themselves. */
export function useHiddenBirthdays(userId: string): { isHidden: boolean; hide: () => void } {
  const [hiddenUntil, setHiddenUntil] = useState(() => readHiddenUntil(userId, Date.now()));

  useEffect(() => {
    if (hiddenUntil === 0) return;
    const timer = setTimeout(() => setHiddenUntil(0), hiddenUntil - Date.now());
    return () => clearTimeout(timer);
  }, [hiddenUntil]);

  return { isHidden: hiddenUntil > 0, hide: () => setHiddenUntil(hideBirthdays(userId, Date.now())) };
}
