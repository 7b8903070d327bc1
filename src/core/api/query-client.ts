/**
 * What pages read from the service:
 *
 *   const bots = useQuery({ queryKey: ownKey('bots'), queryFn: ({ signal }) => getBots(signal) });
 *   if (!bots.data) return <QueryNotice query={bots} failure="Не удалось загрузить ботов" />;
 *
 * The signal calls a request off when nobody waits for it any more. Chats and messages are in the chat store instead.
 */

import { QueryClient, type QueryKey } from '@tanstack/react-query';
import { onAccountReset } from '../session';
import { getSignedInUserId } from '../stores/signed-in-user';

const FRESH_MS = 30_000;

export const queryClient = new QueryClient({
  defaultOptions: {
    // Without a network everything fails at once: a page can say so, and nothing happens when it is no longer expected.
    queries: { networkMode: 'always', refetchOnReconnect: true, retry: false, staleTime: FRESH_MS },
    mutations: { networkMode: 'always' },
  },
});

/** Who is signed in. */
export const ME_QUERY_KEY = ['me'];

/** The key of what the signed-in account reads: another one never sees the answer. */
export const ownKey = (...parts: (string | number)[]) => [getSignedInUserId(), ...parts];

/** After a change. A first answer that is still on its way may not know of it yet, and would else be taken for the new one. */
export async function readAnew(queryKey: QueryKey): Promise<void> {
  await queryClient.cancelQueries({ queryKey });
  await queryClient.invalidateQueries({ queryKey });
}

onAccountReset(() => queryClient.removeQueries({ predicate: ({ queryKey }) => queryKey[0] !== ME_QUERY_KEY[0] }));
