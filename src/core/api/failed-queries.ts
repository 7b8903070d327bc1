/** What a page could not load is asked for again when the service answers again, without a press. */

import type { Query, QueryClient } from '@tanstack/react-query';
import { nextChance, nextReturn, retryDelay } from '../on-return';
import { isRefused, retryAfterMs } from './api-errors';
import { checkServerReachable } from './reachability';

/** To be called once. Every query on screen takes part, however many fail at a time. */
export function retryFailedQueries(client: QueryClient): void {
  /** How often each query has failed in a row. */
  const failures = new WeakMap<Query, number>();
  const waiting = new WeakSet<Query>();

  const tryAgain = async (query: Query) => {
    if (waiting.has(query)) return;
    waiting.add(query);
    do {
      const count = (failures.get(query) ?? 0) + 1;
      failures.set(query, count);
      await nextChance(Math.max(retryDelay(count), retryAfterMs(query.state.error)));
      if (document.visibilityState === 'hidden') await nextReturn();
      // One short question for all queries tells whether the others are worth it.
    } while (hasFailed(query) && !(await checkServerReachable(true)));
    waiting.delete(query);
    if (!hasFailed(query)) return;
    // The same part again: further pages of a list do not load the first ones anew.
    const { state } = query;
    query.fetch(undefined, { meta: state.fetchMeta ?? undefined }).catch(() => null); // Its next failure leads here again.
    // Nobody has asked for this attempt, so the failure stays on screen until there is an answer.
    query.setState(state);
  };

  client.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated') return;
    // Whoever asks now sees that the page loads. An attempt that is still under way out of sight gives way.
    if (event.action.type === 'fetch') void event.query.cancel({ silent: true });
    if (event.action.type === 'success') failures.delete(event.query);
    if (event.action.type === 'error' && hasFailed(event.query)) void tryAgain(event.query);
  });
}

/** Whether somebody still looks at a failure that may pass by itself. */
const hasFailed = (query: Query): boolean =>
  query.state.status === 'error' &&
  query.state.fetchStatus === 'idle' &&
  query.isActive() &&
  !query.isDisabled() &&
  !isRefused(query.state.error);
