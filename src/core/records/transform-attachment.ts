/*
 * Turns a file record with many possible field names into one attachment, and decides how a
 * message with that single file is shown. transformAttachment reads the plain fields itself and
 * leaves the size, the transcription and the details to helpers. The details combine the record's
 * own fields, its meta and the media inside that meta, in an order of precedence.
 * messageKindOfAttachment works on the raw record, not on the transformed attachment.
 */
import { attachmentKindOf, type MessageKind } from '../message-kinds';
import { normalizeBytes } from '../text/bytes';
import { asRecord, firstOf, toNumber, toText } from '../text/values';
import type { Attachment, AttachmentMeta } from './message';
import { readShownName } from '../text/shown-name';

type ServerRecord = Record<string, unknown>;

const WIDTH_KEYS = ['width', 'w', 'imageWidth', 'image_width', 'videoWidth', 'video_width'];
const HEIGHT_KEYS = ['height', 'h', 'imageHeight', 'image_height', 'videoHeight', 'video_height'];
const DURATION_KEYS = ['durationSec', 'duration_sec', 'duration'];

export function transformAttachment(file: ServerRecord): Attachment {
  const meta = asRecord(file.meta);
  // The record's plain id is the last resort, after the attachment ids in the record, its meta and
  // the media there. The result serves as both id and attachmentId.
  const attachmentId = toText(
    firstOf(file, 'attachmentId', 'attachment_id') ?? meta.attachmentId ?? asRecord(meta.media).attachmentId ?? file.id,
  );
  const size = readSize(firstOf(file, 'sizeBytes', 'size_bytes', 'size', 'fileSize', 'file_size'));
  return {
    id: attachmentId,
    attachmentId,
    kind: toText(readKind(file)) ?? 'file',
    url: toText(firstOf(file, 'url', 'mediaUrl', 'media_url', 'fileUrl', 'file_url')),
    downloadUrl: toText(firstOf(file, 'downloadUrl', 'download_url')),
    previewUrl: toText(firstOf(file, 'previewUrl', 'preview_url') ?? firstOf(meta, 'previewUrl', 'preview_url')),
    mime: toText(firstOf(file, 'mime', 'mimeType', 'mime_type')),
    name: readShownName(firstOf(file, 'name', 'fileName', 'file_name')),
    size,
    sizeBytes: size,
    uploadId: toText(firstOf(file, 'uploadId', 'upload_id')),
    localUrl: toText(firstOf(file, 'localUrl', 'local_url')),
    uploadStatus: toText(firstOf(file, 'uploadStatus', 'upload_status')),
    durationSec: toNumber(meta.duration ?? firstOf(file, ...DURATION_KEYS)) || undefined,
    transcription: readTranscription(file),
    processingStatus: toText(firstOf(file, 'processingStatus', 'processing_status') ?? meta.processingStatus),
    meta: readAttachmentMeta(file, meta),
  };
}

/** The kind of a file, in the words of the service. */
const readKind = (file: ServerRecord): unknown => firstOf(file, 'kind', 'type', 'mediaKind', 'media_kind');

/** The spoken text of a recording. The service sends it as a text or as a record with a text. */
export function readTranscription(file: ServerRecord): string | undefined {
  // A record with a text gives nothing in the first toText, so its text field is read next: {
  // text: 'Алло' } becomes 'Алло'.
  const transcription = asRecord(file.meta).transcription ?? file.transcription;
  return toText(transcription) ?? toText(asRecord(transcription).text);
}

function readSize(value: unknown): number | undefined {
  const size = toText(value);
  // The check for an empty text is needed because Number('') is 0 and would pass as a size.
  // '2048.7' becomes 2048 and -3 becomes 0, while 'big' gives undefined, meaning that the size is
  // unknown.
  return size && Number.isFinite(Number(size)) ? normalizeBytes(size) : undefined;
}

/** The details of a file, such as its dimensions and duration. The service uses several names for each of them. */
export function readAttachmentMeta(file: ServerRecord, known: ServerRecord = {}): AttachmentMeta | undefined {
  const media = asRecord(known.media);
  // The sender of a live position may have sent along a secret key, which must not be shown.
  const { refreshToken: _secret, ...shown } = known;
  // The rest pattern has made a new object, so the writes below leave the caller's meta untouched.
  // Nested values are still shared with it.
  const meta: AttachmentMeta = shown;
  const measures = {
    width: firstPositiveNumber(
      valuesOf(file, WIDTH_KEYS),
      valuesOf(known, ['width', 'w']),
      valuesOf(media, ['width', 'w']),
    ),
    height: firstPositiveNumber(
      valuesOf(file, HEIGHT_KEYS),
      valuesOf(known, ['height', 'h']),
      valuesOf(media, ['height', 'h']),
    ),
    duration: firstPositiveNumber([known.duration], valuesOf(file, DURATION_KEYS)),
    transcription: readTranscription(file),
  };
  // Only measures that were found are written, so a missing one doesn't wipe out what meta already
  // holds. A transcription sent as a record is replaced by its plain text here.
  for (const [key, value] of Object.entries(measures)) if (value !== undefined) meta[key] = value;
  return Object.keys(meta).length > 0 ? meta : undefined;
}

const valuesOf = (record: ServerRecord, keys: readonly string[]): unknown[] => keys.map((key) => record[key]);

/**
 * The lists are joined in the order given, so earlier ones win. Zero counts as missing: w: 0
 * beside videoWidth: 320 gives a width of 320.
 */
function firstPositiveNumber(...lists: unknown[][]): number | undefined {
  return lists
    .flat()
    .map(toNumber)
    .find((number) => number > 0);
}

/** How a message with this single file is shown. */
export function messageKindOfAttachment(file: ServerRecord): MessageKind {
  // The address decides before the kind does, since a sticker can arrive with the kind 'photo'.
  if (typeof file.url === 'string' && file.url.includes('/stickers/')) return 'sticker';
  const kind = attachmentKindOf(readKind(file));
  const isAudio = typeof file.mime === 'string' && file.mime.startsWith('audio/');
  // Audio is shown as a group even when it is a single file. An unknown kind such as 'x' is read
  // as 'file', so the type 'audio/mpeg' is what brings it here.
  return kind === 'music' || kind === 'audio' || (kind === 'file' && isAudio) ? 'media-group' : kind;
}
