import type { Service } from '../service.ts';

/** Two friends, or an open request. The key is the smaller id, ":" and the greater one. */
interface FriendshipRow {
  userIds: [number, number];
  askedBy: number;
  accepted: boolean;
  createdAt: string;
}

const keyOf = (one: number, other: number) => `${Math.min(one, other)}:${Math.max(one, other)}`;

const friendships = (service: Service) => service.state.table<string, FriendshipRow>('friendships');

export const friendshipOf = (service: Service, one: number, other: number) =>
  friendships(service).get(keyOf(one, other));

export const areFriends = (service: Service, one: number, other: number) =>
  friendshipOf(service, one, other)?.accepted === true;

export function friendIdsOf(service: Service, userId: number): number[] {
  return [...friendships(service).values()]
    .filter((row) => row.accepted && row.userIds.includes(userId))
    .map(({ userIds: [one, other] }) => (one === userId ? other : one));
}

/** Sends a friend request. If the other user has already sent one, this accepts it. */
export function askFriend(service: Service, userId: number, otherId: number): FriendshipRow {
  const existing = friendshipOf(service, userId, otherId);
  if (existing) {
    if (existing.askedBy === otherId) existing.accepted = true;
    return existing;
  }
  const createdAt = new Date().toISOString();
  const row: FriendshipRow = { userIds: [userId, otherId], askedBy: userId, accepted: false, createdAt };
  friendships(service).set(keyOf(userId, otherId), row);
  return row;
}

export function endFriendship(service: Service, one: number, other: number): void {
  friendships(service).delete(keyOf(one, other));
}
