/*
 * Builds a complete chat from a loosely shaped record in which a field may have several names or
 * sit in a nested peer or bot record. transformChat first works out the values that others depend
 * on, such as kind, login, peer id and statuses, and passes them to the readers of marks and name.
 * It then writes the whole chat in one literal. The readers share no state and don't change the
 * record. Absent values mostly get a default, but some stay undefined or null where the difference
 * matters.
 */
import { initialsFrom, paletteColorFor } from '../text/initials';
import { formatPhoneNumber } from '../text/phone';
import { readWrittenText } from '../text/repair-encoding';
import { asRecord, firstOf, firstTruthyOf, isRecord, recordsOf, toNumber, toText } from '../text/values';
import type { BotCommand, Chat, ChatKind, ChatMemberPreview, PinnedMessageRef } from './chat';
import { isOfficialAccount } from './official-accounts';
import { readPublicProfileDetails } from './profile-details';
import { isProjectStaffStatus, normalizeProfileStatuses } from './profile-statuses';
import { readLastMessage } from './read-last-message';
import { readShownName } from '../text/shown-name';

type ServerRecord = Record<string, unknown>;

/**
 * A chat carries only a short preview of its members; their full number is in subscribers.
 */
const MAX_MEMBERS = 4;

/** Creates a chat from a record of the service. Null for a record without an id. */
export function transformChat(value: unknown): Chat | null {
  const record = asRecord(value);
  const id = toText(record.id);
  // An empty id is refused like a missing one, because the colour and the identity of the chat
  // both rest on it.
  if (!id) return null;

  const peer = asRecord(record.peer);
  // Read for every kind of chat, because botUsername and botCommands are filled from it whatever
  // the kind. The name and the enabled flag are used for bots only.
  const bot = readBot(record);
  const kind = readKind(record.type);
  // The bot's name is passed on for bots alone. It can fall back on the record's title, and in
  // readName it would go before the title and the peer.
  const name = readName(record, peer, kind === 'bot' ? bot.name : undefined);
  const login = (kind === 'bot' ? bot.login : toText(record.login || peer.login)) || undefined;
  // Uses || so that an empty or zero id of the peer gives way to the id fields of the record.
  const peerUserId = toText(peer.id || firstOf(record, ...PEER_ID_KEYS));
  // Entries of the chat come before those of its peer. Anything that is not a list is removed
  // before flat(), which would otherwise keep a bare text as if it were a status.
  const statuses = normalizeProfileStatuses([record.statuses, peer.statuses].filter(Array.isArray).flat());
  // Anything but the exact word 'public' counts as private, including a missing value.
  // privateAccess below follows from this and can't disagree with it.
  const visibility = record.visibility === 'public' ? 'public' : 'private';

  const presence = readPresence(record, peer);
  const last = readLastMessage(record.lastMessage);
  // Must come after the kind, the statuses, the login and the peer id, since the marks are derived
  // from all of them.
  const marks = readMarks({ record, peer, kind, statuses, isOfficial: isOfficialAccount(login, peerUserId) });
  const details = readPublicProfileDetails(record, peer);

  // Every chat gets all fields in the same order. Engines read and compare long lists of such records much faster.
  return {
    id,
    originalChatId: toText(firstOf(record, 'originalChatId', 'original_chat_id')),
    kind,
    name,
    initials: initialsFrom(name),
    color: paletteColorFor(id),
    online: presence.online,
    lastSeenAt: presence.lastSeenAt,
    encrypted: kind === 'secret',
    unread: toNumber(record.unreadCount),
    pinned: Boolean(record.pinned || record.pinnedAt),
    pinnedAt: toText(firstTruthyOf(record, 'pinnedAt', 'pinned_at')) ?? null,
    preview: last.preview,
    time: last.time,
    lastMessageId: last.lastMessageId,
    lastMessageAt: last.lastMessageAt,
    lastMessageFrom: last.lastMessageFrom,
    lastMessageSenderId: last.lastMessageSenderId,
    lastMessageStatus: last.lastMessageStatus,
    lastMessageSupersedesId: toText(record.lastMessageSupersedesId),
    draft: typeof record.draft === 'string' ? record.draft : undefined,
    members: readMembers(record),
    subscribers: readOptionalNumber(firstOf(record, 'memberCount', 'member_count')),
    description: readWrittenText(firstTruthyOf(record, 'description', 'about')),
    isMember: readMembership(record),
    publicPreview: Boolean(firstTruthyOf(record, 'publicPreview', 'public_preview')),
    verified: marks.verified,
    official: marks.official,
    projectOfficial: marks.projectOfficial,
    visibility,
    privateAccess: visibility === 'private',
    commentsEnabled: readOptionalFlag(firstOf(record, 'commentsEnabled', 'comments_enabled')),
    statuses,
    badges: Array.isArray(record.badges) ? record.badges.map(String) : undefined,
    peerId: peerUserId,
    login,
    avatar: toText(firstTruthyOf(record, 'avatar', 'photo', 'avatarUrl') || peer.avatar || undefined),
    phone: formatPhoneNumber(toText(peer.phone || record.phone) ?? ''),
    appVersion: toText(firstTruthyOf(peer, ...APP_VERSION_KEYS) ?? firstTruthyOf(record, ...APP_VERSION_KEYS)),
    business: readBusiness(record, peer),
    botUsername: bot.login,
    botEnabled: record.type === 'bot' ? bot.enabled : undefined,
    ownedBot: Boolean(record.ownedBot),
    botCommands: bot.commands,
    relationshipStatus: details.relationshipStatus,
    relationshipPartnerUserId: details.relationshipPartnerUserId,
    relationshipPartner: details.relationshipPartner,
    birthDate: details.birthDate,
    archived: Boolean(record.archived || record.archivedAt),
    autoArchive: Boolean(firstTruthyOf(record, 'autoArchive', 'auto_archive')),
    saved: record.type === 'saved',
    muted: Boolean(firstTruthyOf(record, 'muted', 'mutedAt', 'isMuted')),
    selfDestructSeconds: toNumber(firstOf(record, 'selfDestructSeconds', 'self_destruct_seconds')),
    myRole: readOwnRole(record),
    lastReadMessageId: readOptionalNumber(record.lastReadMessageId) ?? null,
    blockedByMe: Boolean(firstOf(record, 'blockedByMe', 'blocked_by_me', 'iBlockedThem')),
    blockedByThem: Boolean(firstOf(record, 'blockedByThem', 'blocked_by_them', 'theyBlockedMe')),
    pinnedMessages: readPinnedMessages(record.pinnedMessages),
    // Filled by the store.
    messages: undefined,
    manualUnread: undefined,
    peerReadUpToId: undefined,
  };
}

/**
 * Declared below its user, which works because transformChat reads it only when called. A call
 * while this module is still loading would throw.
 */
const PEER_ID_KEYS = ['peerId', 'peer_id', 'peerUserId', 'peer_user_id'];
const APP_VERSION_KEYS = ['appVersion', 'app_version', 'messengerVersion', 'messenger_version'];

function readKind(type: unknown): ChatKind {
  // Unknown types fall back to 'dm'. 'saved' is one of them: such a chat has the kind 'dm' and is
  // told apart by its saved flag, which is set from the raw type.
  return type === 'group' || type === 'channel' || type === 'bot' || type === 'secret' ? type : 'dm';
}

function readName(record: ServerRecord, peer: ServerRecord, botName: string | undefined): string {
  const savedName = record.type === 'saved' ? 'Избранное' : undefined;
  // For a bot the name given is final, even when it is empty, because ?? passes over only null and
  // undefined. For other chats the title wins, then the peer's name, then the name for saved
  // messages. A group with none of these becomes 'Без названия'.
  const name = botName ?? (record.title || firstTruthyOf(peer, 'username', 'login') || savedName);
  return readShownName(name) || 'Без названия';
}

function readBot(record: ServerRecord) {
  const bot = asRecord(firstOf(record, 'bot', 'botAccount', 'bot_account'));
  const login = toText(
    firstTruthyOf(bot, 'username', 'login') ?? firstTruthyOf(record, 'botUsername', 'bot_username', 'login'),
  );
  // The names in the bot's own record go before those in the chat's record, whose title comes
  // last.
  const name = toText(
    firstTruthyOf(bot, 'name', 'displayName', 'display_name') ?? firstTruthyOf(record, 'botName', 'bot_name', 'title'),
  );
  // A bot without a name is called by its login. It counts as enabled unless the bot or the chat
  // record says otherwise, so a record that is silent about it gives true.
  return {
    login,
    name: name ?? login ?? '',
    enabled: Boolean(bot.enabled ?? record.botEnabled ?? true),
    commands: readBotCommands(firstOf(record, 'botCommands', 'commands') ?? bot.commands),
  };
}

function readBotCommands(list: unknown): BotCommand[] | undefined {
  // Undefined means that no command list was sent, which differs from an empty list. Entries
  // without a command are dropped below, but one without a description is kept with an empty text.
  if (!Array.isArray(list)) return undefined;
  return recordsOf(list)
    .map((entry) => ({ command: toText(entry.command) ?? '', description: toText(entry.description) ?? '' }))
    .filter(({ command }) => command !== '');
}

function readPresence(record: ServerRecord, peer: ServerRecord): Pick<Chat, 'online' | 'lastSeenAt'> {
  const presence = asRecord(peer.presence);
  const places = [presence, peer, record];
  // The most specific place comes first: the presence, then the peer, then the chat. Empty values
  // are skipped, so an empty time in the presence doesn't hide one in the peer.
  const lastSeenAt = places.map((place) => firstOf(place, 'lastSeenAt', 'last_seen_at')).find(Boolean);
  // Online is taken from the presence alone, so without a presence record the chat is offline.
  return { online: Boolean(presence.online), lastSeenAt: toText(lastSeenAt) };
}

interface MarkSources {
  record: ServerRecord;
  peer: ServerRecord;
  kind: ChatKind;
  statuses: string[];
  isOfficial: boolean;
}

/**
 * The 'verified' status is a fallback for when neither the record nor the peer has the flag. The
 * official mark needs just one of its sources: the account check, the record or the peer.
 */
function readMarks({ record, peer, kind, statuses, isOfficial }: MarkSources) {
  const verified = firstOf(record, 'verified', 'isVerified') ?? firstOf(peer, 'verified', 'isVerified');
  // Chats with one person get the project mark from that person's statuses. Groups, channels and
  // bots get it from flags on the record.
  const isPerson = kind === 'dm' || kind === 'secret';
  return {
    verified: Boolean(verified ?? statuses.includes('verified')),
    official: isOfficial || Boolean(record.official || peer.official),
    projectOfficial: isPerson
      ? isProjectStaffStatus(statuses)
      : Boolean(firstOf(record, 'projectOfficial', 'isProjectOfficial', 'system')),
  };
}

function readMembers(record: ServerRecord): ChatMemberPreview[] {
  // Participants are used only when members is not a list, so an empty members list stays empty.
  // The cut comes before the conversion, which spares the work on long lists.
  const members = Array.isArray(record.members) ? record.members : record.participants;
  return recordsOf(members)
    .slice(0, MAX_MEMBERS)
    .map((member) => {
      // Can be undefined. The name then stays so, and only the initials show a '?'.
      const name = readShownName(firstTruthyOf(member, 'username', 'login'));
      return {
        name,
        login: toText(member.login),
        initials: initialsFrom(name ?? '?'),
        color: paletteColorFor(member.id ?? 0),
        avatar: toText(member.avatar),
      };
    });
}

/** Null means that the user is no member. A missing field means that the membership is unknown. */
function readMembership(record: ServerRecord): boolean | undefined {
  // Tests both spellings against undefined rather than relying on the value found, because null is
  // an answer here: { isMember: null } gives false and {} gives undefined.
  const isGiven = record.isMember !== undefined || record.is_member !== undefined;
  return isGiven ? Boolean(firstOf(record, 'isMember', 'is_member')) : undefined;
}

function readOwnRole(record: ServerRecord): string | undefined {
  const memberships = [record.membership, record.currentMember, record.myMember].map(asRecord);
  // A role on the record itself goes before the roles in the three membership records, of which
  // the first non-empty one is taken.
  const role = firstTruthyOf(record, 'myRole', 'my_role', 'role') ?? memberships.map((own) => own.role).find(Boolean);
  return toText(role);
}

function readBusiness(record: ServerRecord, peer: ServerRecord): Record<string, unknown> | undefined {
  const business = peer.business || record.business;
  return business ? asRecord(business) : undefined;
}

function readPinnedMessages(list: unknown): PinnedMessageRef[] | undefined {
  // Keeps a missing list apart from an empty one. Entries that are no records are skipped, so
  // [null, 3] gives an empty list.
  if (!Array.isArray(list)) return undefined;
  return recordsOf(list).map((pin) => ({
    id: toText(pin.id) ?? '',
    parentMessageId: toText(firstOf(pin, 'parentMessageId', 'parent_message_id')) ?? null,
    body: readWrittenText(pin.body) ?? '',
    senderId: toText(firstOf(pin, 'senderId', 'sender_id')) ?? null,
    attachmentKind:
      toText(firstOf(pin, 'attachmentKind', 'attachment_kind', 'kind', 'mediaKind', 'media_kind')) ?? null,
    attachmentCount: toNumber(
      firstOf(pin, 'attachmentCount', 'attachment_count', 'attachmentsCount', 'attachments_count'),
    ),
  }));
}

/**
 * The check is needed because toNumber turns a missing value into 0, and a chat with an unknown
 * number of members would then claim to have none.
 */
const readOptionalNumber = (value: unknown): number | undefined =>
  value === undefined || value === null || isRecord(value) ? undefined : toNumber(value);

/**
 * Only undefined stays unknown here. Null becomes false, unlike in readOptionalNumber, where it
 * becomes undefined.
 */
const readOptionalFlag = (value: unknown): boolean | undefined => (value === undefined ? undefined : Boolean(value));
