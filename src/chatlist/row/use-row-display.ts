import { useEffect, useMemo, useState } from 'react';
import { useAuthStore } from '../../core/stores/auth-store';
import { useSettingsStore } from '../../core/stores/settings-store';

/** What all rows of the chat list have in common. */
export interface RowDisplay {
  userId?: string;
  isTwelveHour: boolean;
  /** The user shows others what they have read, and sees it of them. */
  readReceipts: boolean;
  /** Counts are written out in words. */
  showsCounts: boolean;
  /** Times are told by the day: "14:28" becomes "вчера" at midnight. */
  today: string;
}

/** Changes only when the rows have to look different. */
export function useRowDisplay(): RowDisplay {
  const userId = useAuthStore(({ user }) => user?.id);
  const isTwelveHour = useSettingsStore(({ settings }) => settings?.timeFormat === '12');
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
    // A device that slept over midnight lets no timer run.
    document.addEventListener('visibilitychange', update);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', update);
    };
  }, [today]);
  return today;
}

const nameOfToday = (): string => new Date().toDateString();
