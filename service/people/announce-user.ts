import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { userFor } from './user-view.ts';
import { tell } from '../chats/announce.ts';
import { peersOf } from './peers.ts';

type Aspect = 'name' | 'avatar' | 'bio' | 'login' | 'relationship';

/** Tells the people somebody writes to, and their own devices, what of their profile has changed. */
export function announceUser(service: Service, user: UserRow, ...aspects: Aspect[]): void {
  const audience = [user, ...peersOf(service, user.id)].map(({ id }) => id);
  tell(service, audience, 'user:update', (viewer) => {
    const seen = userFor(service, viewer, user);
    const { relationshipStatus, relationshipPartnerUserId, relationshipPartnerName, birthDate } = seen;
    const parts: Record<Aspect, object> = {
      name: { name: seen.username },
      avatar: { avatar: seen.avatar ?? '' },
      bio: { bio: seen.about ?? '' },
      login: { login: seen.login, official: seen.official, verified: seen.verified },
      relationship: { relationshipStatus, relationshipPartnerUserId, relationshipPartnerName, birthDate },
    };
    return Object.assign({ userId: user.id }, ...aspects.map((aspect) => parts[aspect]));
  });
}
