/*
 * Builds a Message from a loosely typed record of the service, in which a field may go by any of
 * several names. The files are read first, because the kind, caption, media address, duration and
 * file details all depend on them. A poll outranks the files when the kind is chosen, and the kind
 * then decides which of the optional parts are filled. The helpers below each read one part from
 * the record or from its first file, and some return partial objects that are spread into the
 * result.
 */
import type { MessageKind } from '../message-kinds';
import { formatBytes } from '../text/bytes';
import { deriveMessageStatus } from '../text/message-status';
import { readWrittenText } from '../text/repair-encoding';
import { clockTimeLabel, formatMediaDuration } from '../text/times';
import { asRecord, firstOf, firstTruthyOf, isRecord, recordsOf, toNumber, toText } from '../text/values';
import type { FileInfo, LocationInfo, Message, SenderChannel } from './message';
import { readAuthor, readAuthorAvatar, readForward, readReply, readSenderBotId } from './read-author';
import { readButtons, readContactInfo, readMessageStatuses, readReactions } from './read-message-parts';
import {
  messageKindOfAttachment,
  readAttachmentMeta,
  readTranscription,
  transformAttachment,
} from './transform-attachment';
import { transformPoll } from './transform-poll';
import { readShownName } from '../text/shown-name';

/**
 * The values are unknown, so each has to pass a reader such as `toText` before it can enter a
 * Message.
 */
type ServerRecord = Record<string, unknown>;

/** Creates a message from a record of the service, as this user sees it. Odd or missing fields get defaults. */
export function transformMessage(value: unknown, userId: string | null): Message {
  const record = asRecord(value);
  const files = readFiles(record);
  // The empty record lets the later reads of `file` run on a message without files and find
  // nothing.
  const file = files[0] ?? {};
  const clientId = toText(firstOf(record, 'clientId', 'client_id')) ?? '';
  const poll = transformPoll(firstOf(record, 'poll', 'poll_data', 'pollData'));
  // The prefix alone is enough: a clientId of "poll:7" without poll data gives the kind "poll"
  // while `poll` stays undefined. Code that shows polls must allow for that.
  const kind = poll || clientId.startsWith('poll:') ? 'poll' : kindOfFiles(files);
  const senderId = toText(firstOf(record, 'senderId', 'sender_id', 'userId', 'user_id'));
  // A message sent through a bot counts as "them" even when senderId is the user's own. With a
  // userId of null no message is "me". Only own messages get a `status` below.
  const isMine = !readSenderBotId(record) && senderId !== undefined && senderId === userId;
  const createdAt = toText(firstOf(record, 'createdAt', 'created_at'));

  // With files, the body becomes both text and caption: a photo with the body "Hi" has "Hi" in
  // each. Without files the caption is undefined, and an empty body leaves it undefined too.
  // `mediaUrl`, `transcription` and the duration describe the first file only, while `attachments`
  // holds all of them in order.
  return {
    id: toText(record.id) ?? String(Date.now()),
    clientId: clientId || undefined,
    topicId: toText(firstOf(record, 'topicId', 'topic_id')) ?? null,
    parentMessageId: toText(firstOf(record, 'parentMessageId', 'parent_message_id')) ?? null,
    mediaGroupId: toText(firstOf(record, 'mediaGroupId', 'media_group_id')) ?? null,
    from: isMine ? 'me' : 'them',
    kind,
    ...readSystemMarks(record, clientId),
    text: readWrittenText(firstTruthyOf(record, 'body', 'text')) ?? '',
    caption: files.length > 0 ? readWrittenText(record.body) || undefined : undefined,
    time: clockTimeLabel(createdAt),
    rawTime: createdAt,
    expiresAt: toText(firstTruthyOf(record, 'expiresAt', 'expires_at')),
    scheduledAt: toText(firstTruthyOf(record, 'scheduledAt', 'scheduled_at')),
    status: isMine ? deriveMessageStatus(record) : undefined,
    views: readNumber(record.views),
    authorId: senderId,
    senderChannel: readSenderChannel(record.senderChannel),
    author: readAuthor(record),
    authorAvatar: readAuthorAvatar(record),
    editedAt: toText(firstTruthyOf(record, 'editedAt', 'edited_at')),
    mediaUrl: PLAYED_KINDS.has(kind) ? toText(firstTruthyOf(file, ...URL_KEYS)) : undefined,
    attachments: files.map(transformAttachment),
    transcription: readTranscription(file),
    ...readDuration(file),
    count: kind === 'media-group' ? files.length : undefined,
    file: kind === 'file' ? readFileInfo(file) : undefined,
    replyTo: readReply(record),
    forwardFrom: readForward(record),
    reactions: readReactions(record.reactions),
    messageStatuses: readMessageStatuses(record),
    important: Boolean(record.important),
    importantAt: toText(firstOf(record, 'importantAt', 'important_at')) ?? null,
    commentsEnabled: Boolean(firstOf(record, 'commentsEnabled', 'comments_enabled')),
    commentsChatId: toText(firstOf(record, 'commentsChatId', 'comments_chat_id')) || null,
    commentCount: toNumber(firstOf(record, 'commentCount', 'comment_count')),
    buttons: readButtons(record),
    poll,
    location: kind === 'location' ? readLocationInfo(file.meta) : undefined,
    contact: kind === 'contact' ? readContactInfo(file) : undefined,
    linkPreviewDisabled: Boolean(firstOf(record, 'linkPreviewDisabled', 'link_preview_disabled')),
  };
}

/** The place of an attachment. Undefined without coordinates. */
export function readLocationInfo(value: unknown): LocationInfo | undefined {
  const meta = asRecord(value);
  const lat = readCoordinate(firstOf(meta, 'lat', 'latitude'));
  const lng = readCoordinate(firstOf(meta, 'lng', 'longitude'));
  // The comparison is with undefined because 0 is a valid coordinate: a place on the equator has
  // lat 0 and must be kept. One coordinate without the other is no place.
  if (lat === undefined || lng === undefined) return undefined;
  // Turns empty texts into undefined. `written` does the same for the wording meant for people,
  // which goes through readWrittenText first.
  const text = (key: string) => toText(meta[key]) || undefined;
  const written = (key: string) => readWrittenText(meta[key]) || undefined;
  // `live` and `indefinite` need a real true, so 1 or "true" counts as false. An accuracy of 0 is
  // treated as unknown.
  return {
    lat,
    lng,
    title: written('title'),
    address: written('address'),
    city: written('city'),
    region: written('region'),
    country: written('country'),
    ip: text('ip'),
    live: meta.live === true,
    indefinite: meta.indefinite === true,
    expiresAt: text('expiresAt'),
    updatedAt: text('updatedAt'),
    receivedAt: text('receivedAt'),
    stoppedAt: text('stoppedAt'),
    accuracy: toNumber(meta.accuracy) || undefined,
    shareId: text('shareId'),
  };
}

function readCoordinate(value: unknown): number | undefined {
  // Number('') and Number(null) are both 0, so blank strings and values of other types are ruled
  // out before the conversion. Otherwise a missing coordinate would become a real place at 0. For
  // example, " 55.75 " gives 55.75, while "north" gives NaN and so undefined.
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return isNumber && Number.isFinite(Number(value)) ? Number(value) : undefined;
}

/**
 * The names under which a file's address may come, in order of preference.
 */
const URL_KEYS = ['url', 'mediaUrl', 'media_url', 'fileUrl', 'file_url'];
/**
 * The kinds whose first file also supplies `mediaUrl`. For a "file" or a "media-group" the address
 * is found through `file` or `attachments` instead.
 */
const PLAYED_KINDS = new Set<MessageKind>(['photo', 'video', 'voice', 'round', 'sticker']);

/** The files as the service sent them. Older messages hold their only file in their own fields. */
function readFiles(record: ServerRecord): ServerRecord[] {
  const files = recordsOf(firstOf(record, 'attachments', 'media', 'files', 'fileAttachments'));
  const url = firstTruthyOf(record, 'mediaUrl', 'media_url', 'fileUrl', 'file_url');
  // A list with entries wins over the message's own fields. With neither a list nor an address the
  // result is empty, and the message becomes plain text.
  if (files.length > 0 || !url) return files;
  return [
    {
      url,
      kind: firstOf(record, 'kind', 'mediaKind', 'media_kind', 'type'),
      mime: firstOf(record, 'mime', 'mimeType', 'mime_type'),
      name: firstOf(record, 'name', 'fileName', 'file_name'),
      size: firstOf(record, 'size', 'fileSize', 'file_size'),
      meta: readAttachmentMeta(record),
    },
  ];
}

/**
 * Only the first two files matter here: none gives "text", one gives the kind of that file, and
 * two or more give "media-group" whatever their kinds are.
 */
function kindOfFiles([file, second]: ServerRecord[]): MessageKind {
  if (!file) return 'text';
  return second ? 'media-group' : messageKindOfAttachment(file);
}

function readSystemMarks(record: ServerRecord, clientId: string): Pick<Message, 'system' | 'systemKind'> {
  // The clientId marks a system message even if no field does, in upper or lower case.
  // "friendreq:5" sets `system` and the kind "friend_request", unless the record names a kind
  // itself. "system:5" sets `system` alone.
  const isFriendRequest = /^friendreq:/i.test(clientId);
  const mark = firstOf(record, ...SYSTEM_KEYS);
  return {
    system: Boolean(mark) || isFriendRequest || /^system:/i.test(clientId),
    systemKind:
      toText(firstOf(record, 'systemKind', 'system_kind')) ?? (isFriendRequest ? 'friend_request' : undefined),
  };
}

const SYSTEM_KEYS = ['system', 'isSystem', 'systemMessage', 'system_message', 'isSystemMessage', 'is_system_message'];

function readSenderChannel(value: unknown): SenderChannel | undefined {
  if (!isRecord(value)) return undefined;
  // The id comes after the spread so that its text form replaces the raw value. A missing id
  // becomes an empty string.
  return { ...value, id: toText(value.id) ?? '' };
}

function readDuration(file: ServerRecord): Pick<Message, 'durationSec' | 'duration'> {
  // The meta is asked first, and the file's own fields count only if it has null or no duration. A
  // meta duration of 0 therefore ends the search.
  const value = asRecord(file.meta).duration ?? firstOf(file, 'durationSec', 'duration_sec', 'duration');
  // Without a duration neither key is set, so the player label "0:00" is not produced for a file
  // of unknown length.
  if (!value) return {};
  const durationSec = toNumber(value);
  return { durationSec, duration: formatMediaDuration(durationSec) };
}

function readFileInfo(file: ServerRecord): FileInfo {
  const url = toText(file.url);
  // An unnamed file takes the last part of its address, so "/files/report.pdf" is shown as
  // "report.pdf". An address that ends in a slash yields an empty part there.
  return {
    name: readShownName(file.name || url?.split('/').pop()) || 'Файл',
    size: file.size ? formatBytes(file.size) : '',
    url,
    mime: toText(file.mime),
  };
}

/**
 * Keeps an unknown count apart from a count of zero.
 */
const readNumber = (value: unknown): number | undefined =>
  value === undefined || value === null ? undefined : toNumber(value);
