/*
 * Builds and sends the `user:update` event. The audience is the user plus the partners found by
 * peersOf, or a list that the caller gives. The payload is made anew for each viewer through
 * userFor, so privacy settings and blocks shape what each one receives. After a change of
 * visibility, chats between two are announced again as well.
 */
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { userFor } from './user-view.ts';
import { isBetweenTwo } from '../chats/access.ts';
import { announceChat, peopleIn, tell } from '../chats/announce.ts';
import { peersOf } from './peers.ts';

type Aspect = 'name' | 'avatar' | 'bio' | 'login' | 'relationship';

/** Tells the user's own devices and chat partners which parts of the profile have changed. */
export function announceUser(service: Service, user: UserRow, ...aspects: Aspect[]): void {
  announceUserTo(service, [user, ...peersOf(service, user.id)], user, ...aspects);
}

export function announceUserTo(service: Service, viewers: UserRow[], user: UserRow, ...aspects: Aspect[]): void {
  const audience = viewers.map(({ id }) => id);
  tell(service, audience, 'user:update', (viewer) => {
    const seen = userFor(service, viewer, user);
    const { relationshipStatus, relationshipPartnerUserId, relationshipPartnerName, birthDate } = seen;
    // A missing or hidden avatar or bio is sent as an empty string, because JSON would drop an
    // undefined field and the viewer would not learn that it has gone.
    const parts: Record<Aspect, object> = {
      name: { name: seen.username },
      avatar: { avatar: seen.avatar ?? '' },
      bio: { bio: seen.about ?? '' },
      login: { login: seen.login, official: seen.official, verified: seen.verified },
      relationship: { relationshipStatus, relationshipPartnerUserId, relationshipPartnerName, birthDate },
    };
    // Without aspects the event is just `{ userId }`, which is how a new phone number is announced
    // without revealing it.
    return Object.assign({ userId: user.id }, ...aspects.map((aspect) => parts[aspect]));
  });
}

/** Sends the user's chat partners the parts of the profile that they may now see. */
export function announceVisibility(service: Service, user: UserRow): void {
  announceUser(service, user, 'avatar', 'bio');
  for (const { chatId } of service.chats.membershipsOf(user.id)) {
    const chat = service.chats.chat(chatId);
    if (!chat || !isBetweenTwo(chat)) continue;
    announceChat(service, chat, { userIds: peopleIn(service, chatId).filter((id) => id !== user.id) });
  }
}
