import { useEffect, useMemo, useState } from 'react';
import { useAuthStore } from '../../core/stores/auth-store';
import { useSettingsStore } from '../../core/stores/settings-store';
import { isTwelveHourClock } from '../../core/stores/user-clock';

/** The settings that all rows of the chat list share. */
export interface RowDisplay {
  userId?: string;
  isTwelveHour: boolean;
  /** Whether the user shares read receipts. Only then the user also sees those of others. */
  readReceipts: boolean;
  /** Whether counts are written in words. */
  showsCounts: boolean;
  /** The current day. Times depend on it: at midnight "14:28" becomes "вчера". */
  today: string;
}

/** Changes only when the rows have to look different. */
export function useRowDisplay(): RowDisplay {
  const userId = useAuthStore(({ user }) => user?.id);
  const isTwelveHour = useSettingsStore(isTwelveHourClock);
  const readReceipts = useSettingsStore(({ settings }) => settings?.extendedSettings?.readReceipts !== false);
  const showsCounts = useSettingsStore(({ settings }) => settings?.extendedSettings?.showStatusCounts === true);
  const today = useToday();
  return useMemo(
    () => ({ userId, isTwelveHour, readReceipts, showsCounts, today }),
    [userId, isTwelveHour, readReceipts, showsCounts, today],
  );
}

function useToday(): string {
  const [today, setToday] = useState(nameOfToday);
  useEffect(() => {
    const update = () => setToday(nameOfToday());
    const now = new Date();
    const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1);
    const timer = setTimeout(update, midnight.getTime() - now.getTime());
    // Timers do not run while a device sleeps over midnight.
    document.addEventListener('visibilitychange', update);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', update);
    };
  }, [today]);
  return today;
}

const nameOfToday = (): string => new Date().toDateString();
