/*
 * Serves the friend list, friend requests and birthdays under the `profile` base. The handlers
 * check who is calling and whom they mean, then leave the stored row to friendships.ts, where one
 * row per pair stands for both an open request and a friendship. Names and avatars pass through
 * personFor, so each viewer gets them as that function allows.
 */
import { isBlockedBetween } from './blocks.ts';
import { askFriend, endFriendship, friendIdsOf, friendshipOf } from './friendships.ts';
import { badRequest, forbidden, notFound } from '../http/api-error.ts';
import { readId, requireId } from '../http/read.ts';
import type { Call, Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { personFor } from './user-view.ts';

const DAY_MS = 24 * 3600_000;

/** Friends, friend requests and the birthdays of friends. */
export function registerFriends(service: Service): void {
  const profile = { base: 'profile' } as const;

  // Ids whose user no longer exists are dropped, so the list can be shorter than the stored
  // friendships.
  const listFor = (viewer: UserRow, userId: number) => ({
    friends: friendIdsOf(service, userId)
      .map((id) => service.users.get(id))
      .filter((friend) => friend !== undefined)
      .map((friend) => {
        const { id, username, login, avatar } = personFor(service, viewer, friend);
        return { user: { id, name: username, username: login, avatar } };
      }),
  });

  // Finds the other person for the calls that change something. `user_id` wins over `userId` if
  // both are sent, and the caller's own id is refused, so no row can join a user to themselves.
  const otherOf = ({ user, body }: Call): number => {
    const id = readId(body.user_id ?? body.userId);
    if (!id || !service.users.has(id)) throw notFound('Такого человека нет');
    if (id === user.id) throw badRequest('Это вы');
    return id;
  };

  service.route('GET /friends', ({ user }) => listFor(user, user.id), profile);
  service.route('GET /friends/:userId', ({ user, params }) => listFor(user, requireId(params.userId)), profile);

  service.route(
    'GET /friends/status/:userId',
    ({ user, params }) => {
      const row = friendshipOf(service, user.id, requireId(params.userId));
      if (!row) return { status: 'none' };
      const relation = { initiatedByMe: row.askedBy === user.id, createdAt: row.createdAt };
      return { status: row.accepted ? 'accepted' : 'pending', relation };
    },
    profile,
  );

  service.route(
    'POST /friends/add',
    (call) => {
      const otherId = otherOf(call);
      // A block in either direction stops the request.
      if (isBlockedBetween(service, call.user.id, otherId)) throw forbidden('Этому человеку нельзя отправить заявку');
      // The answer is "accepted" at once if the other person had already asked. Asking twice
      // oneself leaves the request pending.
      return { status: askFriend(service, call.user.id, otherId).accepted ? 'accepted' : 'pending' };
    },
    profile,
  );

  service.route(
    'POST /friends/accept',
    (call) => {
      const row = friendshipOf(service, call.user.id, otherOf(call));
      if (!row) throw notFound('Заявка отозвана');
      // Only an open request is refused to its sender. Once accepted, either side may repeat the
      // call and gets the same answer.
      if (!row.accepted && row.askedBy === call.user.id) throw forbidden('Заявку принимает тот, кому она отправлена');
      row.accepted = true;
      return { status: 'accepted' };
    },
    profile,
  );

  service.route(
    'POST /friends/remove',
    (call) => {
      // Since the row is deleted whatever its state, this call also withdraws or declines an open
      // request.
      endFriendship(service, call.user.id, otherOf(call));
      return { status: 'none' };
    },
    profile,
  );

  service.route(
    'GET /friends/birthdays',
    ({ user }) => ({
      birthdays: friendIdsOf(service, user.id)
        .map((id) => service.users.get(id))
        .flatMap((friend) => (friend?.birthDate ? [birthdayOf(service, user, friend, friend.birthDate)] : []))
        .sort((one, other) => one.daysUntil - other.daysUntil),
    }),
    profile,
  );
}

function birthdayOf(service: Service, viewer: UserRow, friend: UserRow, birthDate: string) {
  const { id, username, avatar } = personFor(service, viewer, friend);
  const daysUntil = daysUntilBirthday(birthDate, new Date());
  const [, month, day] = birthDate.split('-');
  const dateLabel = `${day}.${month}`;
  return {
    userId: id,
    name: username,
    avatar: avatar ?? null,
    birthDate,
    daysUntil,
    isToday: daysUntil === 0,
    dateLabel,
  };
}

/** The number of days until the next birthday. In most years, 29 February becomes 1 March. */
export function daysUntilBirthday(birthDate: string, now: Date): number {
  const [, month = 1, day = 1] = birthDate.split('-').map(Number);
  // The local calendar date is placed at midnight UTC, where each day has exactly 24 hours.
  // Between local midnights, 28 to 30 March could be 47 hours because of summer time.
  const today = Date.UTC(now.getFullYear(), now.getMonth(), now.getDate());
  // Date.UTC carries surplus days over, so 29 February 2026 gives 1 March 2026.
  const thisYear = Date.UTC(now.getFullYear(), month - 1, day);
  // A birthday today still counts as this year's and gives 0. For 1 March seen from 2 March 2026,
  // the next one is 1 March 2027, 364 days away.
  const next = thisYear >= today ? thisYear : Date.UTC(now.getFullYear() + 1, month - 1, day);
  return Math.round((next - today) / DAY_MS);
}
