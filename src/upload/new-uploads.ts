/** What the composer hands over, as messages and files of the queue. */

import type { SendOptions } from '../composer/sending/outbox';
import { newestIdIn } from '../composer/sending/optimistic-message';
import { makeClientId } from '../composer/sending/send-conversation-message';
import type { Attachment } from '../core/records/message';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { normalizeBytes } from '../core/text/bytes';
import { measureMedia } from './measure-media';
import type { UploadItem, UploadKind, UploadMessageRecord } from './upload-store';

/** A file that the user has chosen or recorded. */
export interface PickedUploadFile {
  id: string;
  /** The file, when the page has it. */
  file?: File;
  /** Its place on the phone. */
  path?: string;
  name: string;
  size: number;
  mime: string;
  /** An address under which this page can show it. */
  url?: string;
  kind: UploadKind;
  /** Mask of a video note. */
  shape?: string;
  durationSec?: number;
}

export interface UploadMessageRequest {
  /** May stand for a chat that the service does not know yet. */
  chatId: string;
  text: string;
  attachments: readonly PickedUploadFile[];
  /** What goes along without an upload, such as a sticker; only with files that make one message. */
  staticAttachments?: Attachment[];
  replyToId?: string;
  opts?: SendOptions;
  /** One message with all files, or one for each. */
  sendMode?: 'group' | 'individual';
  /** How an album is shown. */
  mediaLayout?: 'grid' | 'slider';
}

export interface NewUpload {
  record: UploadMessageRecord;
  items: UploadItem[];
  /** The files that the page has, by upload. */
  files: Map<string, File>;
}

/** The messages that a request becomes, in order. Text and answer belong to the first. */
export async function createUploads(request: UploadMessageRequest, chatId: string): Promise<NewUpload[]> {
  const { attachments, sendMode = 'group' } = request;
  if (sendMode !== 'individual' || attachments.length < 2) return [await createUpload(request, chatId, attachments)];
  return Promise.all(attachments.map((file, index) => createUpload(request, chatId, [file], index)));
}

async function createUpload(
  request: UploadMessageRequest,
  chatId: string,
  picked: readonly PickedUploadFile[],
  index?: number,
): Promise<NewUpload> {
  const { text, replyToId, opts, sendMode = 'group', mediaLayout } = request;
  const isGroup = index === undefined;
  const isFirst = !index;
  const clientMessageId = makeClientId({ index });
  const staticAttachments = isGroup ? (request.staticAttachments ?? []) : [];
  const items = await Promise.all(picked.map((file) => createItem(file, clientMessageId, chatId)));
  const isAlbum = staticAttachments.length + items.length > 1;
  const record: UploadMessageRecord = {
    clientMessageId,
    chatId,
    text: isFirst ? text : '',
    uploadIds: items.map(({ uploadId }) => uploadId),
    staticAttachments,
    replyToId: isFirst ? replyToId : undefined,
    opts: isAlbum ? { ...opts, sendMode } : opts,
    useGroup: isGroup,
    mediaLayout: isGroup ? mediaLayout : undefined,
    myId: getSignedInUserId(),
    createdAt: Date.now(),
    writtenAfterId: newestIdIn(chatId),
  };
  const files = items.flatMap(({ uploadId }, place) => {
    const file = picked[place]?.file;
    return file ? [[uploadId, file] as const] : [];
  });
  return { record, items, files: new Map(files) };
}

async function createItem(picked: PickedUploadFile, clientMessageId: string, chatId: string): Promise<UploadItem> {
  const { kind, path, url, name, mime, size, shape } = picked;
  const { durationSec, ...measures } = await measureMedia(url, kind);
  const now = Date.now();
  return {
    uploadId: `upload-${now}-${Math.random().toString(36).slice(2)}`,
    clientMessageId,
    chatId,
    kind,
    localFileReference: path,
    localUrl: url || undefined,
    fileName: name,
    mimeType: mime,
    totalBytes: normalizeBytes(size),
    uploadedBytes: 0,
    progress: 0,
    status: 'queued',
    createdAt: now,
    updatedAt: now,
    retryCount: 0,
    durationSec: picked.durationSec ?? durationSec,
    shape,
    ...measures,
  };
}
