/** The friendships, which the profile service stores. */

import { profileRequest } from '../../core/api/service-client';
import { asRecord, firstOf, isRecord, recordsOf, toText } from '../../core/text/values';
import { readShownName } from '../../core/text/shown-name';

export type FriendStatus = 'none' | 'pending' | 'accepted';

interface FriendRelation {
  status: FriendStatus;
  /** The record of the service. `initiatedByMe` is true when the signed-in user sent the request. */
  relation: (Record<string, unknown> & { status: FriendStatus; initiatedByMe: boolean }) | null;
}

/**
 * A person as readFriends builds it. The id is never empty there, but the name may be.
 */
interface Friend {
  id: string;
  name: string;
  /** The login, without "@". */
  username?: string;
  avatar?: string;
}

export interface FriendBirthday {
  userId: string | number;
  name: string;
  avatar: string | null;
  birthDate: string;
  daysUntil: number;
  isToday: boolean;
  /** "DD.MM". */
  dateLabel: string;
}

export const friendsApi = {
  /** The friends of a person, or of the signed-in user when no id is given. */
  async getFriends(userId?: string): Promise<{ friends: Friend[] }> {
    // An empty id counts as no id and asks for the signed-in user's own list.
    if (!userId) return readFriends(await profileRequest('GET', '/friends'));
    // Encoding keeps an id such as "a/b" one path segment: it is sent as "a%2Fb".
    const id = encodeURIComponent(userId);
    // Releases of the service offer the list at different addresses.
    const places = [`/friends/${id}`, `/friends/user/${id}`, `/friends?userId=${id}`];
    let failure: unknown;
    for (const path of places) {
      try {
        // The first address that gives a readable answer ends the search, even if its list is
        // empty. The await has to stay inside the try, or a rejected request would leave the loop
        // instead of moving on to the next address.
        return readFriends(await profileRequest('GET', path));
      } catch (error) {
        failure = error;
      }
    }
    // Reached only when all three addresses have failed. Just the last failure is kept, and a
    // thrown value that is not an Error is replaced by one.
    throw failure instanceof Error ? failure : new Error('HTTP 500');
  },

  getFriendStatus: async (userId: string): Promise<FriendRelation> =>
    normalizeFriendRelation(await profileRequest('GET', `/friends/status/${encodeURIComponent(userId)}`)),

  addFriend: (userId: string) => change('add', userId, 'pending'),
  acceptFriend: (userId: string) => change('accept', userId, 'accepted'),

  /** Ends a friendship. Also withdraws or declines a friend request. */
  async removeFriend(userId: string): Promise<{ status: FriendStatus }> {
    // The reply is not read: a request that succeeds means "none", and a failed one rejects before
    // the return.
    await profileRequest('POST', '/friends/remove', bodyFor(userId));
    return { status: 'none' };
  },

  getFriendBirthdays: async () => readFriendBirthdays(await profileRequest('GET', '/friends/birthdays?range=all')),
};

/**
 * Serves fresh replies and the answer kept on the device alike. Anything but an array becomes an
 * empty list; the entries themselves are passed on unchecked.
 */
export function readFriendBirthdays(reply: unknown): { birthdays: FriendBirthday[] } {
  const { birthdays } = asRecord(reply);
  return { birthdays: Array.isArray(birthdays) ? birthdays : [] };
}

/**
 * Accepts a flat record or one nested under any of four names. For example, { status: 'pending',
 * outgoing: true, relation: { id: 7 } } takes the status and the direction from the outside and
 * the id from the inside.
 */
export function normalizeFriendRelation(reply: unknown): FriendRelation {
  const record = asRecord(reply);
  const found = firstOf(record, 'relation', 'friend', 'request', 'friendship');
  const relation = isRecord(found) ? found : undefined;
  // The outer status wins; the nested one counts only when the outer is null or undefined.
  const raw = record.status ?? relation?.status;
  const status = raw === 'pending' || raw === 'accepted' ? raw : 'none';
  // A flat reply with an unknown status, such as "rejected", has no relation. A nested record is
  // kept even when the status is "none".
  if (!relation && status === 'none') return { status, relation: null };
  const initiatedByMe = Boolean(
    firstOf(relation ?? {}, 'initiatedByMe', 'initiated_by_me') ??
    firstOf(record, 'initiatedByMe', 'initiated_by_me', 'isOutgoing', 'outgoing'),
  );
  // The normalized fields come last so that they replace raw values of the same name.
  return { status, relation: { ...(relation ?? record), status, initiatedByMe } };
}

async function change(action: string, userId: string, expected: FriendStatus): Promise<{ status: FriendStatus }> {
  const { status } = normalizeFriendRelation(await profileRequest('POST', `/friends/${action}`, bodyFor(userId)));
  // A reply that names no known status counts as success and gets the expected one. A known status
  // wins, so addFriend can return "accepted".
  return { status: status === 'none' ? expected : status };
}

/**
 * The id is sent under both spellings.
 */
const bodyFor = (userId: string) => ({ user_id: userId, userId });

function readFriends(reply: unknown): { friends: Friend[] } {
  const people = recordsOf(asRecord(reply).friends).map(({ user }) => asRecord(user));
  const friends = people.map(({ id, name, username, avatar }) => ({
    id: toText(id) ?? '',
    name: readShownName(name) ?? '',
    username: toText(username) || undefined,
    avatar: toText(avatar) || undefined,
  }));
  // A person without a readable id was given an empty one above and is dropped here.
  return { friends: friends.filter(({ id }) => id) };
}
