import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { ownKey } from '../../core/api/query-client';
import {
  activeSnoozes,
  type Broadcast,
  readBroadcastSnoozes,
  SNOOZE_MS,
  type Snoozes,
  snoozesKey,
  storeBroadcastSnoozes,
} from './broadcasts';
import { loadBroadcasts, planBroadcasts, readKeptBroadcasts } from './load-broadcasts';

/** The first announcement that is not hidden, and a function that hides it for a while. */
export function useBroadcast(userId: string) {
  const key = snoozesKey(userId);
  const { data } = useQuery({
    queryKey: ownKey('broadcasts'),
    queryFn: ({ signal }) => loadBroadcasts(signal),
    initialData: readKeptBroadcasts,
    initialDataUpdatedAt: 0,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  // A changed answer would move the chats under the pointer, so it waits until the list is opened again.
  const [shown, setShown] = useState(data);
  if (!shown && data) setShown(data);
  const [snoozes, setSnoozes] = useSnoozes(key);
  useEffect(() => {
    if (data) planBroadcasts(data, snoozes);
  }, [data, snoozes]);

  const hide = ({ id }: Broadcast) => {
    const next = { ...snoozes, ...readBroadcastSnoozes(key), [id]: Date.now() + SNOOZE_MS };
    storeBroadcastSnoozes(key, next);
    setSnoozes(next);
  };
  return { broadcast: shown?.find(({ id }) => !Object.hasOwn(snoozes, id)), hide };
}

/** The hidden announcements, also those hidden in other tabs. Each one returns when its time is over. */
function useSnoozes(key: string) {
  const [snoozes, setSnoozes] = useState(() => readBroadcastSnoozes(key));

  useEffect(() => {
    // Where the browser cannot store anything, this page still remembers what it has hidden.
    const refresh = () =>
      setSnoozes((known) => keepSame(known, activeSnoozes({ ...known, ...readBroadcastSnoozes(key) })));
    const handleStorage = (event: StorageEvent) => {
      if (event.key === null || event.key === key) refresh();
    };
    const nextEnd = Math.min(...Object.values(snoozes));
    const timer = Number.isFinite(nextEnd) ? setTimeout(refresh, nextEnd - Date.now()) : undefined;
    window.addEventListener('focus', refresh);
    window.addEventListener('storage', handleStorage);
    document.addEventListener('visibilitychange', refresh);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('focus', refresh);
      window.removeEventListener('storage', handleStorage);
      document.removeEventListener('visibilitychange', refresh);
    };
  }, [key, snoozes]);

  return [snoozes, setSnoozes] as const;
}

const keepSame = (known: Snoozes, next: Snoozes): Snoozes =>
  JSON.stringify(known) === JSON.stringify(next) ? known : next;
