/*
 * Builds the chat object that is sent to one particular user. chatFor joins the shared chat row
 * with the viewer's member row, and the helpers add the parts that depend on the chat type, the
 * members, the last message and the pins. Nothing here changes stored data, so the same chat can
 * be built again for each viewer. The result differs between viewers and must not be reused for
 * another one.
 */
import { hasBlocked } from '../people/blocks.ts';
import { type BotRow, bots } from '../bots/bot-rows.ts';
import { statusOf } from '../messages/delivery-marks.ts';
import { isOfficialLogin } from '../people/official-accounts.ts';
import { unreadCount } from './read-marks.ts';
import type { Service } from '../service.ts';
import type { ChatRow, MemberRow, MessageRow, UserRow } from '../state/records.ts';
import { botRefOf } from '../bots/bot-view.ts';
import { summaryOf } from '../messages/message-view.ts';
import { personFor, userFor } from '../people/user-view.ts';

const MEMBERS_IN_LISTS = 4;

export interface ChatViewOptions {
  /** Includes all members, not only the first four. */
  allMembers?: boolean;
  /** The unread count includes only messages before this one. */
  unreadBefore?: number;
  /** The deleted message that was the last one before. */
  supersedesId?: number;
}

/** The chat as one user sees it, with the user's own marks, unread count and the other person. */
export function chatFor(service: Service, viewer: UserRow, chat: ChatRow, options: ChatViewOptions = {}) {
  const { chats } = service;
  // A viewer who is not a member has no row here. The view then has no members and no unread
  // messages, and the personal marks take their defaults.
  const member = chats.member(chat.id, viewer.id);
  const last = chats.lastFor(chat.id, viewer.id);
  const unread = member ? unreadCount(service, member, options.unreadBefore) : 0;
  // The order matters: facesOf is spread after the shared fields, so the avatar, description and
  // visibility of a bot replace those of the chat row. A chat marked as unread shows at least 1,
  // so 0 becomes 1 while 5 stays 5. A lastReadId of 0, which means nothing was read, is sent as
  // null.
  return {
    id: chat.id,
    type: chat.type,
    visibility: chat.visibility,
    description: chat.description,
    avatar: chat.avatar,
    login: chat.login,
    isMember: member !== undefined,
    myRole: member?.role,
    memberCount: chats.memberCount(chat.id),
    members: member ? membersFor(service, viewer, chat, options.allMembers) : [],
    ...facesOf(service, viewer, chat),
    unreadCount: member?.markedUnread ? Math.max(unread, 1) : unread,
    lastReadMessageId: member?.lastReadId || null,
    ...(last && { lastMessage: lastMessageFor(service, viewer, last) }),
    lastMessageSupersedesId: options.supersedesId,
    pinned: member?.pinnedAt !== undefined,
    pinnedAt: member?.pinnedAt ?? null,
    muted: member?.muted === true,
    archived: member?.archived === true,
    autoArchive: member?.autoArchive === true,
    draft: member?.draft ?? '',
    pinnedMessages: pinsFor(service, viewer, chat, member),
    selfDestructSeconds: chat.selfDestructSeconds ?? 0,
  };
}

/** The name of the chat and the people shown for it. They depend on its type. */
function facesOf(service: Service, viewer: UserRow, chat: ChatRow) {
  if (chat.type === 'saved') return {};
  if (chat.type === 'bot') return botFor(viewer, bots(service).get(chat.botId ?? 0), service, chat);
  if (chat.type === 'group' || chat.type === 'channel') {
    const official = isOfficialLogin(chat.login ?? '');
    return {
      title: chat.title,
      verified: official || chat.verified === true,
      official,
      projectOfficial: official,
      ...(chat.type === 'channel' && { commentsEnabled: chat.commentsEnabled === true }),
    };
  }
  // Private and secret chats get here. They have no title of their own, so the client receives the
  // other person instead.
  const peer = peerOf(service, chat, viewer.id);
  if (!peer) return {};
  // The two block checks take the same ids in opposite order, because each person can block the
  // other independently.
  return {
    peer: userFor(service, viewer, peer),
    visibility: isOfficialLogin(peer.login) ? 'public' : 'private',
    blockedByMe: hasBlocked(service, viewer.id, peer.id),
    blockedByThem: hasBlocked(service, peer.id, viewer.id),
  };
}

/** The other user of a private or secret chat. */
function peerOf(service: Service, chat: ChatRow, userId: number): UserRow | undefined {
  // Takes the first member who is not the given user, so the result is meaningful only in a chat
  // of two.
  const other = service.chats.membersOf(chat.id).find((member) => member.userId !== userId);
  return other && service.users.get(other.userId);
}

function botFor(viewer: UserRow, bot: BotRow | undefined, service: Service, chat: ChatRow) {
  // Without a bot row nothing is overridden, and the view keeps the avatar, description and
  // visibility of the chat row.
  if (!bot) return {};
  const official = isOfficialLogin(bot.username);
  return {
    avatar: bot.avatarUrl,
    bot: { ...botRefOf(bot), enabled: bot.enabled },
    botCommands: bot.commands,
    ownedBot: bot.ownerId === viewer.id,
    description: bot.description,
    visibility: bot.visibility,
    verified: official,
    official,
    projectOfficial: official,
    blockedByMe: service.chats.member(chat.id, viewer.id)?.blocked === true,
  };
}

function membersFor(service: Service, viewer: UserRow, chat: ChatRow, all = false) {
  const members = service.chats.membersOf(chat.id);
  // A member whose user or bot cannot be found is left out, so the list can be shorter than
  // memberCount even when all members are asked for.
  return (all ? members : firstWith(members, viewer)).flatMap((member) => {
    const person = member.type === 'bot' ? botAsPerson(service, member) : service.users.get(member.userId);
    if (!person) return [];
    // Only user rows have a privacy field. They go through personFor, which prepares them for this
    // viewer, while the small object from botAsPerson is used as it is.
    const shown = 'privacy' in person ? personFor(service, viewer, person) : person;
    return [{ ...shown, type: member.type, role: member.role }];
  });
}

/** Always includes the viewer, because the viewer's entry tells the client about a changed role. */
function firstWith(members: MemberRow[], viewer: UserRow): MemberRow[] {
  const first = members.slice(0, MEMBERS_IN_LISTS);
  // The type is compared as well, because the userId of a bot member is looked up among the bots
  // and could equal the id of a user.
  const own = members.find((member) => member.type === 'user' && member.userId === viewer.id);
  // The viewer's entry takes the last place instead of making the list longer. With members 1, 2,
  // 3, 4, 7 and viewer 7, the result is 1, 2, 3, 7.
  return !own || first.includes(own) ? first : [...first.slice(0, -1), own];
}

function botAsPerson(service: Service, { userId }: MemberRow) {
  const bot = bots(service).get(userId);
  // The display name of the bot goes into username and its handle into login, so that clients can
  // read bots and people through the same fields.
  return bot && { id: bot.id, username: bot.name, login: bot.username, avatar: bot.avatarUrl };
}

function lastMessageFor(service: Service, viewer: UserRow, message: MessageRow) {
  const own = message.senderId === viewer.id;
  // For a message sent as the channel, the real sender is shown only to the author. The delivery
  // status is also added only for the viewer's own message.
  return {
    id: message.id,
    body: summaryOf(service, message),
    createdAt: message.createdAt,
    senderBotId: message.senderBotId,
    senderId: message.asChannel && !own ? undefined : message.senderId,
    from: own ? 'me' : 'them',
    ...(own && { status: statusOf(service, message) }),
    ...attachmentSummary(message),
  };
}

function attachmentSummary({ attachments }: MessageRow) {
  return attachments.length ? { attachmentKind: attachments[0]?.kind, attachmentCount: attachments.length } : {};
}

/** The ids of all pins that a member sees, newest last. */
export function pinIdsFor(chat: ChatRow, member: MemberRow | undefined): number[] {
  // Pins shared by the whole chat can be dropped by a single member, which hides them for that
  // member and leaves chat.pins unchanged.
  const shared = chat.pins.filter((id) => !member?.droppedPins?.includes(id));
  // The member's own pins come before the shared ones, and the Set removes repeats. Own pins [5]
  // with shared pins [3, 5, 9] and 3 dropped give [5, 9].
  return [...new Set([...(member?.pins ?? []), ...shared])];
}

/** The latest pin comes first, because it is the one that the chat shows. */
function pinsFor(service: Service, viewer: UserRow, chat: ChatRow, member: MemberRow | undefined) {
  // reverse works in place, which does no harm here because pinIdsFor returns a new array and not
  // chat.pins itself.
  return pinIdsFor(chat, member)
    .reverse()
    .flatMap((id) => {
      const message = service.chats.message(id);
      // The id of a message that is gone, or deleted for this viewer, may still be among the pins,
      // so it is skipped here.
      if (!message || message.deletedFor.includes(viewer.id)) return [];
      return [
        {
          id,
          parentMessageId: message.parentMessageId ?? null,
          body: summaryOf(service, message),
          senderId: message.asChannel ? null : (message.senderId ?? null),
          attachmentKind: message.attachments[0]?.kind ?? null,
          attachmentCount: message.attachments.length,
        },
      ];
    });
}
