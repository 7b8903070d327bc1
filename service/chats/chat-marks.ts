/*
 * Registers the routes that change a member's own row: draft, read marks, muting and archiving.
 * Each route finds the caller's membership, changes the row in place and sends an event to the
 * caller. Reading can also send an event to the other members, which readChat decides by comparing
 * the shown mark before and after. A repeating job ends timed mutes through the same ACTIONS table
 * and announceBulk that the bulk routes use.
 */
import { isBlockedIn, requireMember } from './access.ts';
import { peopleIn } from './announce.ts';
import { every } from '../every.ts';
import { markRead, unreadCount } from './read-marks.ts';
import { badRequest } from '../http/api-error.ts';
import { isRecord, readId, readIds, readText, readTime } from '../http/read.ts';
import type { Origin } from '../realtime/hub.ts';
import type { Call, Service } from '../service.ts';
import type { MemberRow } from '../state/records.ts';

const MAX_DRAFT = 100_000;

/** The user's own settings for chats: read marks, drafts, muting and archiving. */
export function registerChatMarks(service: Service): void {
  const { chats, hub } = service;

  service.route('PUT /chats/:chatId/draft', ({ user, params, body, origin }) => {
    const { chat, member } = requireMember(service, user, params.chatId);
    // Text that is too long is cut, not refused, and a value that is not a string clears the
    // draft.
    const draft = typeof body.text === 'string' ? body.text.slice(0, MAX_DRAFT) : '';
    member.draft = draft || undefined;
    hub.emit(user.id, 'chat:draft', { chatId: chat.id, draft }, origin);
    return {};
  });

  service.route('POST /chats/:chatId/read', ({ user, params, body }) => {
    const { member } = requireMember(service, user, params.chatId);
    readChat(service, member, readId(body.messageId), body.silent === true);
    return {};
  });

  service.route('POST /dev/read-all', ({ user }) => {
    const memberships = chats.membershipsOf(user.id);
    // Only an explicit false turns read receipts off. A missing setting counts as on.
    const isSilent = isRecord(user.settings.extendedSettings) && user.settings.extendedSettings.readReceipts === false;
    for (const member of memberships) readChat(service, member, undefined, isSilent);
    return { chats: memberships.length };
  });

  const changeMany = ({ user, body, origin }: Call) => {
    const action = readText(body.action);
    if (!isBulkAction(action)) throw badRequest('Неизвестное действие');
    // Chats in which the user is not a member are left out without an error, so the event lists
    // only the chats that really changed.
    const members = readIds(body.chatIds).flatMap((chatId) => chats.member(chatId, user.id) ?? []);
    for (const member of members) ACTIONS[action](member, readTime(body.value));
    announceBulk(service, members, action, origin);
    return {};
  };
  service.route('POST /chats/bulk', changeMany);
  // The path does not choose the action. Both routes take it from the body, so a request here
  // without a known action is refused too.
  service.route('PATCH /chats/bulk/archive', changeMany);

  every(service, 1000, () => endMutes(service));
}

/**
 * Moves a read mark and tells the user's devices. Unless `silent` is true, also tells the other members, but nobody whom
 * a block keeps away.
 */
function readChat(service: Service, member: MemberRow, messageId?: number, silent = false): void {
  const { chatId, userId } = member;
  const chat = service.chats.chat(chatId);
  // markRead changes the row in place, so the old value must be taken before that call. Otherwise
  // the comparison below would find no change, and the others would not be told.
  const shownBefore = member.shownReadId;
  markRead(service, member, messageId, { silent: silent || (chat && isBlockedIn(service, userId, chat)) });
  const unread = unreadCount(service, member);
  // The user's own devices get lastReadId, the real position. The other members get shownReadId
  // below, which can lag behind it after silent reading.
  service.hub.emit(userId, 'chat:read', { chatId, userId, messageId: member.lastReadId, unreadCount: unread });
  if (member.shownReadId === shownBefore) return;
  const others = peopleIn(service, chatId).filter((id) => id !== userId);
  service.hub.emitEach(others, 'chat:read', () => ({ chatId, userId, messageId: member.shownReadId }));
}

/**
 * The keys are the action names that requests may use, so a new entry here is accepted by the bulk
 * routes at once. The entries clear a mark with undefined, which chatFor reports as false.
 */
const ACTIONS = {
  // Without an end time, mutedUntil is undefined. endMutes skips such a row, and the mute lasts
  // until an unmute.
  mute: (member: MemberRow, until?: string) => Object.assign(member, { muted: true, mutedUntil: until }),
  unmute: (member: MemberRow) => Object.assign(member, { muted: undefined, mutedUntil: undefined }),
  archive: (member: MemberRow) => Object.assign(member, { archived: true }),
  unarchive: (member: MemberRow) => Object.assign(member, { archived: undefined }),
};

type BulkAction = keyof typeof ACTIONS;

const isBulkAction = (action: string): action is BulkAction => Object.hasOwn(ACTIONS, action);

function announceBulk(service: Service, members: MemberRow[], action: BulkAction, except?: Origin): void {
  // The event goes to one user only, so all the rows passed in must belong to the same user. An
  // empty list sends nothing.
  const userId = members[0]?.userId;
  if (!userId) return;
  const updatedChatIds = members.map((member) => member.chatId);
  service.hub.emit(userId, 'chat:bulk', { action, updatedChatIds, deletedChatIds: [] }, except);
}

/** The client does not know when a mute ends, so the service must tell it. */
function endMutes(service: Service): void {
  const now = new Date().toISOString();
  for (const member of service.state.table<string, MemberRow>('members').values()) {
    // The times are compared as text. This matches the order of time only if mutedUntil has the
    // same ISO form in UTC as now, for example "2030-01-01T10:00:00.000Z". A mute that ends
    // exactly now is over.
    if (!member.mutedUntil || member.mutedUntil > now) continue;
    ACTIONS.unmute(member);
    // The table mixes rows of many users, so each row is announced on its own.
    announceBulk(service, [member], 'unmute');
    service.state.changed();
  }
}
