import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { type FriendStatus, friendsApi } from '../../contacts/friends/friends-api';
import { ownKey, queryClient } from '../../core/api/query-client';
import { onAppEvent } from '../../core/events';

/** The friendship between the signed-in user and another person. */
export interface Friendship {
  status: FriendStatus;
  /** Whether the signed-in user has sent the request. */
  initiatedByMe: boolean;
}

/** The service does not tell when the other person changes the friendship. */
const READ_AGAIN_MS = 15_000;

export const friendshipKey = (userId: string) => ownKey('friendship', userId);

/** The friendship with a person. Changes from anywhere in the app are visible at once. */
export function usePeerFriendStatus(userId: string) {
  const query = useQuery({
    queryKey: friendshipKey(userId),
    queryFn: () => readFriendship(userId),
    staleTime: 0,
    refetchInterval: READ_AGAIN_MS,
  });
  useEffect(
    () =>
      onAppEvent('chat-friend-status-change', ({ peerId, status, initiatedByMe }) => {
        if (peerId !== userId) return;
        // An answer that is still loading is older than this change.
        void queryClient.cancelQueries({ queryKey: friendshipKey(userId) });
        queryClient.setQueryData<Friendship>(friendshipKey(userId), { status, initiatedByMe });
      }),
    [userId],
  );
  return query;
}

export async function readFriendship(userId: string): Promise<Friendship> {
  const { status, relation } = await friendsApi.getFriendStatus(userId);
  return { status, initiatedByMe: relation?.initiatedByMe ?? false };
}
