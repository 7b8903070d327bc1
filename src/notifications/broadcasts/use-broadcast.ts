import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { keepAnswerAs } from '../../core/api/kept-answer';
import { ownKey, queryClient } from '../../core/api/query-client';
import { recordsOf } from '../../core/text/values';
import { planBanner } from '../../ui/layers/banner-plan';
import {
  activeSnoozes,
  type Broadcast,
  readBroadcastSnoozes,
  SNOOZE_MS,
  type Snoozes,
  snoozesKey,
  storeBroadcastSnoozes,
} from './broadcasts';
import { fetchActiveBroadcasts } from './broadcasts-api';

const kept = keepAnswerAs('chat:broadcasts:list');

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

/** Asks for the announcements before their banner has loaded. */
export async function preloadBroadcasts(): Promise<void> {
  const queryFn = ({ signal }: { signal: AbortSignal }) => loadBroadcasts(signal);
  planBroadcasts(await queryClient.fetchQuery({ queryKey: ownKey('broadcasts'), queryFn }), {});
}

function planBroadcasts(broadcasts: readonly Broadcast[], snoozes: Snoozes): void {
  const from = Math.min(...broadcasts.map(({ id }) => snoozes[id] ?? 0));
  planBanner('broadcasts', broadcasts.length > 0 ? [[from, Number.MAX_SAFE_INTEGER]] : []);
}

async function loadBroadcasts(signal: AbortSignal): Promise<Broadcast[]> {
  const broadcasts = await fetchActiveBroadcasts(signal);
  kept.keep(broadcasts);
  return broadcasts;
}

/** Undefined on the first visit, which shows the announcement as soon as it arrives. */
function readKeptBroadcasts(): Broadcast[] | undefined {
  const answer = kept.read();
  return answer ? (recordsOf(answer) as unknown as Broadcast[]) : undefined;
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
