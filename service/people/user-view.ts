import { businesses } from '../business/business-rows.ts';
import { hasBlocked } from './blocks.ts';
import { friendIdsOf } from './friendships.ts';
import { isOfficialLogin } from './official-accounts.ts';
import { admits } from './privacy.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

interface PersonRecord {
  id: number;
  username: string;
  login: string;
  avatar?: string;
}

/** A short record of a user, with the picture if the viewer may see it. Null is a visitor without a session. */
export function personFor(service: Service, viewer: UserRow | null, user: UserRow): PersonRecord {
  const { id, username, login, avatar } = user;
  return { id, username, login, ...(admits(service, user, 'photoVisibility', viewer) && { avatar }) };
}

/** Whether the user has the app in front on at least one device. */
export const isOnline = (service: Service, userId: number) =>
  service.hub.connectionsOf(userId).some((connection) => connection.active);

/** Another user's record, with only the parts that the viewer may see. */
export function userFor(service: Service, viewer: UserRow | null, user: UserRow) {
  const may = (key: Parameters<typeof admits>[2]) => admits(service, user, key, viewer);
  const online = isOnline(service, user.id);
  const partner = service.users.get(user.relationshipPartnerUserId ?? 0);
  const official = isOfficialLogin(user.login);
  const business = businesses(service).get(user.id);
  return {
    ...personFor(service, viewer, user),
    ...(may('aboutVisibility') && { about: user.about }),
    ...(may('phoneVisibility') && { phone: user.phone }),
    ...(may('lastSeenVisibility') && { online, presence: { online, lastSeenAt: user.lastSeenAt } }),
    hasPhone: Boolean(user.phone),
    ...(!(viewer && hasBlocked(service, user.id, viewer.id)) && { city: user.city, country: user.country }),
    statuses: user.statuses,
    verified: official || user.statuses.includes('verified'),
    official,
    relationshipStatus: user.relationshipStatus,
    relationshipPartnerUserId: user.relationshipPartnerUserId,
    relationshipPartnerName: partner?.username,
    birthDate: user.birthDate,
    appVersion: user.appVersion,
    friend_count: friendIdsOf(service, user.id).length,
    publicKey: user.publicKey,
    personalization: user.personalization,
    ...(business?.profile !== undefined && { business: { profile: business.profile } }),
  };
}

/** The signed-in user's own record, with private parts. */
export function meOf(service: Service, user: UserRow) {
  return {
    ...userFor(service, user, user),
    emailPlain: user.email,
    additionalEmail: user.additionalEmail,
    gender: user.gender,
    aboutLong: user.aboutLong,
    social: { telegram: '', vk: '', email: '', website: '', setka: '', phone: '', ...user.social },
    permissions: { time: 'all', message: 'all', visible: 'all', mailing: 'all', ...user.permissions },
    comment: user.comment,
  };
}
