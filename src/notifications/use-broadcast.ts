/*
 * Picks the announcement to show from the fetched list and the user's snoozes. The list starts
 * from the answer kept earlier and is replaced when the request succeeds. Snoozes live both in
 * state and in storage under a key per user, so hiding one here also reaches other tabs, and a
 * timer brings it back.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { keepAnswerAs } from '../core/api/kept-answer';
import { ownKey } from '../core/api/query-client';
import { watchSignedInUser } from '../core/stores/signed-in-user';
import { recordsOf } from '../core/text/values';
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
  // The kept list is dated to zero, so it counts as old rather than as a fresh answer.
  const { data = [] } = useQuery({
    queryKey: ownKey('broadcasts'),
    queryFn: ({ signal }) => loadBroadcasts(signal),
    initialData: readKeptBroadcasts,
    initialDataUpdatedAt: 0,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  const [snoozes, setSnoozes] = useSnoozes(key);

  const hide = ({ id }: Broadcast) => {
    // Later spreads win: storage adds what other tabs have hidden since the last refresh, and the
    // new end replaces an earlier one for the same id.
    const next = { ...snoozes, ...readBroadcastSnoozes(key), [id]: Date.now() + SNOOZE_MS };
    storeBroadcastSnoozes(key, next);
    setSnoozes(next);
  };
  // Only the presence of an id is checked, not its time, so ended snoozes must be removed by
  // `refresh`.
  return { broadcast: data.find(({ id }) => !Object.hasOwn(snoozes, id)), hide };
}

async function loadBroadcasts(signal: AbortSignal): Promise<Broadcast[]> {
  // Taken before the request, so that an answer arriving after a change of account is not kept for
  // the next user.
  const isStillOurs = watchSignedInUser();
  const broadcasts = await fetchActiveBroadcasts(signal);
  if (isStillOurs()) kept.keep(broadcasts);
  return broadcasts;
}

const readKeptBroadcasts = () => recordsOf(kept.read()) as unknown as Broadcast[];

/** The hidden announcements, also those hidden in other tabs. Each one returns when its time is over. */
function useSnoozes(key: string) {
  const [snoozes, setSnoozes] = useState(() => readBroadcastSnoozes(key));

  useEffect(() => {
    // Where the browser cannot store anything, this page still remembers what it has hidden.
    const refresh = () =>
      setSnoozes((known) => keepSame(known, activeSnoozes({ ...known, ...readBroadcastSnoozes(key) })));
    const handleStorage = (event: StorageEvent) => {
      // The key is null when the whole storage was cleared.
      if (event.key === null || event.key === key) refresh();
    };
    // With no snoozes the minimum is Infinity and no timer is set. With ends 5 and 9 seconds away,
    // the timer fires after 5; the changed state then reruns this effect for the other one.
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

/**
 * Returning the known object lets React skip the update, so focus events do not restart the
 * effect. Another key order counts as a change, which only costs a render.
 */
const keepSame = (known: Snoozes, next: Snoozes): Snoozes =>
  JSON.stringify(known) === JSON.stringify(next) ? known : next;
