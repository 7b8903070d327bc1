/*
 * Loads the friends of one person through React Query and lists them in the shared people layout.
 */
import { useQuery } from '@tanstack/react-query';
import { friendsApi } from '../contacts/friends/friends-api';
import { ownKey } from '../core/api/query-client';
import { PersonLine } from '../people/PersonLine';
import { PeoplePart, personRow } from './PeoplePart';

/** The friends of a person. */
export function FriendsPanel({ userId, onClose }: { userId: string; onClose: () => void }) {
  // `userId` is part of the key, so changing the person switches to another cache entry. Until
  // data arrives the list is empty, and `isFetching` then selects the loading notice.
  const { data, isFetching } = useQuery({
    queryKey: ownKey('friends', userId),
    queryFn: () => friendsApi.getFriends(userId),
  });
  return (
    <PeoplePart title="Друзья" emptyText="Нет друзей" isLoading={isFetching} onClose={onClose}>
      {(data?.friends ?? []).map(({ id, name, username, avatar }) => (
        <div key={id} className={personRow}>
          <PersonLine id={id} name={name} note={username && `@${username}`} avatar={avatar} />
        </div>
      ))}
    </PeoplePart>
  );
}
