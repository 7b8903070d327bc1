/**
 * How pages read from the service:
 *
 *   const bots = useQuery({ queryKey: ownKey('bots'), queryFn: ({ signal }) => getBots(signal) });
 *   if (!bots.data) return <QueryNotice query={bots} failure="Не удалось загрузить ботов" />;
 *
 * The signal cancels a request that nobody waits for any more. Chats and messages are in the chat store instead.
 */

import { type Query, QueryClient, type QueryKey } from '@tanstack/react-query';
import { getSignedInUserId } from '../stores/signed-in-user';
import { isRefused } from './api-errors';
import { retryFailedQueries } from './failed-queries';

const FRESH_MS = 30_000;

/** An answer from before the clock was set back would count as fresh until the clock has caught up. */
const unlessFresh = ({ state }: Query) => (state.dataUpdatedAt > Date.now() ? 'always' : true);

/** Whether to read again when the user or the network returns. `retryFailedQueries` does so for passing failures. */
const isReadAnew = (query: Query) => (!query.state.error || isRefused(query.state.error)) && unlessFresh(query);

export const queryClient = new QueryClient({
  defaultOptions: {
    // Without a network, requests fail at once, so that a page can say so and no request runs unexpectedly later.
    queries: {
      networkMode: 'always',
      refetchOnMount: unlessFresh,
      refetchOnReconnect: isReadAnew,
      refetchOnWindowFocus: isReadAnew,
      retry: false,
      staleTime: FRESH_MS,
    },
    mutations: { networkMode: 'always' },
  },
});

retryFailedQueries(queryClient);

/** The key of the signed-in user. */
export const ME_QUERY_KEY = ['me'];

/** A key for data of the signed-in account. Other accounts have other keys, so they never see this data. */
export const ownKey = (...parts: (string | number)[]) => [getSignedInUserId(), ...parts];

/** Reads the data again after a change. An answer that is under way may be older than the change. */
export async function readAnew(queryKey: QueryKey): Promise<void> {
  await queryClient.cancelQueries({ queryKey });
  await queryClient.invalidateQueries({ queryKey });
}

/**
 * Call this when news may have been lost. What is on screen is read again at once, everything else when it is needed. What
 * a page reads only once on purpose says so with `staleTime: 'static'`. Who is signed in has its own checks.
 */
export const outdateQueries = (): Promise<void> =>
  queryClient.invalidateQueries(
    { predicate: ({ queryKey }) => queryKey[0] !== ME_QUERY_KEY[0] },
    // Whoever has just asked for the next page gets it.
    { cancelRefetch: false },
  );
