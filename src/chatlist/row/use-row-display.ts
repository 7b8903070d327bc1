import { useMemo } from 'react';
import { useAuthStore } from '../../core/stores/auth-store';
import { useSettingsStore } from '../../core/stores/settings-store';
import { useSwitch } from '../../core/stores/switches';
import { isTwelveHourClock } from '../../core/stores/user-clock';
import { nextMidnight } from '../../core/text/times';
import { useNow } from '../../ui/hooks/use-now';

/** The settings that all rows of the chat list share. */
export interface RowDisplay {
  userId?: string;
  isTwelveHour: boolean;
  /** Whether the user shares read receipts. Only then the user also sees those of others. */
  readReceipts: boolean;
  /** Whether counts are written in words. */
  showsCounts: boolean;
  /** Another one each day and in each time zone. Times depend on it: at midnight "14:28" becomes "вчера". */
  today: Date;
}

/** Changes only when the rows have to look different. */
export function useRowDisplay(): RowDisplay {
  const userId = useAuthStore(({ user }) => user?.id);
  const isTwelveHour = useSettingsStore(isTwelveHourClock);
  const readReceipts = useSwitch('readReceipts');
  const showsCounts = useSwitch('showStatusCounts');
  const today = useNow(nextMidnight);
  return useMemo(
    () => ({ userId, isTwelveHour, readReceipts, showsCounts, today }),
    [userId, isTwelveHour, readReceipts, showsCounts, today],
  );
}
