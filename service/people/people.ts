/*
 * Handles looking up people, blocking them and editing one's own profile. Handlers first find and
 * check the people involved, then change the stored record, and announce last, because the
 * announcements are computed from the stored state. Blocking also reaches into the chats that the
 * two users share, both private and secret.
 */
import { createPublicKey } from 'node:crypto';
import { announceUser, announceUserTo } from './announce-user.ts';
import { announceChat } from '../chats/announce.ts';
import { setBlocked } from './blocks.ts';
import { findChatBetween } from '../chats/create-chat.ts';
import { openPrivateChat } from '../chats/private-chat.ts';
import { normalizeHandle } from './claim-handle.ts';
import { badRequest, notFound } from '../http/api-error.ts';
import { readId, readText, requireId, requireText } from '../http/read.ts';
import { stopSharesIn } from '../location/live-shares.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { userFor } from './user-view.ts';

/**
 * Only these statuses keep a partner's id. With any other one, changeRelationship clears it.
 */
const WITH_PARTNER = ['Встречается', 'Помолвлен(а)', 'Женат / замужем', 'Влюблён(а)', 'В гражданском браке'];
const RELATIONSHIPS = [...WITH_PARTNER, 'Не выбрано', 'Не женат / не замужем', 'Всё сложно', 'В активном поиске'];

/** The records of other users, blocking, and the parts of the user's own profile that the chat stores. */
export function registerPeople(service: Service): void {
  const requireUser = (value: unknown): UserRow => {
    const user = service.users.get(requireId(value, 'Такого человека нет'));
    if (!user) throw notFound('Такого человека нет');
    return user;
  };

  service.route('GET /users/:userId', ({ user, params }) => ({
    user: userFor(service, user, requireUser(params.userId)),
  }));

  service.route('GET /users/by-login/:login', ({ user, params }) => {
    const login = normalizeHandle(params.login ?? '');
    const peer = [...service.users.values()].find((one) => one.login === login);
    // The caller's own login gets the same answer as an unknown one, so nobody opens a private
    // chat with themselves here.
    if (!peer || peer.id === user.id) throw notFound(`@${login} не существует`);
    return { chatId: openPrivateChat(service, user.id, peer.id).id };
  });

  service.route('POST /users/:userId/block', ({ user, params, body }) => {
    const other = requireUser(params.userId);
    if (other.id === user.id) throw badRequest('Себя заблокировать нельзя');
    // Only a literal `true` blocks. Any other value, or none, lifts the block.
    setBlocked(service, user.id, other.id, body.blocked === true);
    // This must follow setBlocked, since the other person's view is worked out at this moment.
    // Nobody else is told, because a block changes only what that person sees.
    announceUserTo(service, [other], user, 'avatar', 'bio');
    for (const type of ['private', 'secret'] as const) {
      const chat = findChatBetween(service, type, user.id, other.id);
      if (!chat) continue;
      // Live locations stop when the block begins. Lifting the block does not start them again.
      if (body.blocked === true) stopSharesIn(service, chat);
      const seeing = service.chats.membersOf(chat.id).filter((member) => !member.hidden);
      announceChat(service, chat, { userIds: seeing.map((member) => member.userId) });
    }
  });

  service.route('PATCH /profile', ({ user, body }) => {
    if (body.username !== undefined) {
      user.username = requireText(body.username, 'Введите имя', 32);
      announceUser(service, user, 'name');
    }
    if (body.about !== undefined) {
      user.about = readText(body.about, 500);
      announceUser(service, user, 'bio');
    }
    if (body.relationshipStatus !== undefined || body.birthDate !== undefined) {
      // This throws on invalid values, so the announcement below goes out only for a change that
      // was stored.
      changeRelationship(user, body);
      announceUser(service, user, 'relationship');
    }
    if (body.publicKey !== undefined) user.publicKey = readPublicKey(body.publicKey);
  });
}

function changeRelationship(user: UserRow, body: Record<string, unknown>): void {
  const status = readText(body.relationshipStatus) || 'Не выбрано';
  const birthDate = readText(body.birthDate);
  if (!RELATIONSHIPS.includes(status)) throw badRequest('Неверное семейное положение');
  // The pattern checks the form and Date.parse the rest: 2001-13-01 gives NaN, which is not less
  // than the present time, so it is refused just like a future date.
  if (birthDate && !(/^\d{4}-\d\d-\d\d$/.test(birthDate) && Date.parse(birthDate) < Date.now())) {
    throw badRequest('Неверная дата рождения');
  }
  // All checks come before the first assignment, so a refused request leaves these three fields as
  // they were.
  user.relationshipStatus = status;
  user.relationshipPartnerUserId = WITH_PARTNER.includes(status) ? readId(body.relationshipPartnerUserId) : undefined;
  user.birthDate = birthDate || undefined;
}

/** Accepts only keys that other devices can use. Any other key would break all secret chats. */
function readPublicKey(value: unknown): string {
  const text = readText(value, 500);
  try {
    const key = createPublicKey({ key: Buffer.from(text, 'base64'), format: 'der', type: 'spki' });
    // createPublicKey throws on bytes that are no key, but it also reads RSA keys and other
    // curves. Those fall through to the same error as unreadable text.
    if (key.asymmetricKeyDetails?.namedCurve === 'prime256v1') return text;
  } catch {
    // not a key at all
  }
  throw badRequest('Неверный ключ секретных чатов');
}
