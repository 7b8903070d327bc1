/*
 * Loads the announcements for the preload and for the hook, keeps the latest answer for the next
 * visit and plans the banner from the snoozes.
 */
import { keepAnswerAs } from '../../core/api/kept-answer';
import { ownKey, queryClient } from '../../core/api/query-client';
import { recordsOf } from '../../core/text/values';
import { planBanner } from '../../ui/layers/banner-plan';
import type { Broadcast, Snoozes } from './broadcasts';
import { fetchActiveBroadcasts } from './broadcasts-api';

const kept = keepAnswerAs('chat:broadcasts:list');

/** Asks for the announcements before their banner has loaded. */
export async function preloadBroadcasts(): Promise<void> {
  const queryFn = ({ signal }: { signal: AbortSignal }) => loadBroadcasts(signal);
  planBroadcasts(await queryClient.fetchQuery({ queryKey: ownKey('broadcasts'), queryFn }), {});
}

export function planBroadcasts(broadcasts: readonly Broadcast[], snoozes: Snoozes): void {
  // An announcement without a snooze counts as 0, so a single visible one starts the plan at once.
  // With snoozes until 5000 and 8000 it starts at 5000. An empty list gives Infinity, which the
  // next line leaves out.
  const from = Math.min(...broadcasts.map(({ id }) => snoozes[id] ?? 0));
  planBanner('broadcasts', broadcasts.length > 0 ? [[from, Number.MAX_SAFE_INTEGER]] : []);
}

export async function loadBroadcasts(signal: AbortSignal): Promise<Broadcast[]> {
  const broadcasts = await fetchActiveBroadcasts(signal);
  kept.keep(broadcasts);
  return broadcasts;
}

/** Undefined on the first visit, which shows the announcement as soon as it arrives. */
export function readKeptBroadcasts(): Broadcast[] | undefined {
  const answer = kept.read();
  return answer ? (recordsOf(answer) as unknown as Broadcast[]) : undefined;
}
