import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { type FriendStatus, friendsApi } from '../../contacts/friends/friends-api';
import { ownKey, queryClient } from '../../core/api/query-client';
import { onAppEvent } from '../../core/events';

/** How the signed-in user and another person stand to each other. */
export interface Friendship {
  status: FriendStatus;
  /** The signed-in user has asked. */
  initiatedByMe: boolean;
}

const friendshipKey = (userId: string) => ownKey('friendship', userId);

/** Whether a person is a friend. What the user changes anywhere in the app stands here at once. */
export function usePeerFriendStatus(userId: string) {
  const query = useQuery({
    queryKey: friendshipKey(userId),
    queryFn: () => readFriendship(userId),
    staleTime: 0,
  });
  useEffect(
    () =>
      onAppEvent('chat-friend-status-change', ({ peerId, status, initiatedByMe }) => {
        if (peerId !== userId) return;
        // An answer that is still on its way is older than this.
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
