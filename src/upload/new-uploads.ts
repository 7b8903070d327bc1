/** Turns the composer's files into messages and uploads for the queue. */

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
  /** The file itself, if the page has it. */
  file?: File;
  /** Its path on the phone. */
  path?: string;
  name: string;
  size: number;
  mime: string;
  /** An address that shows the file in this page. */
  url?: string;
  kind: UploadKind;
  /** The shape of a video note. */
  shape?: string;
  durationSec?: number;
}

export interface UploadMessageRequest {
  /** Can be a placeholder for a chat that does not exist on the service yet. */
  chatId: string;
  text: string;
  attachments: readonly PickedUploadFile[];
  /** Attachments that need no upload, such as stickers. Only allowed when all files form one message. */
  staticAttachments?: Attachment[];
  replyToId?: string;
  opts?: SendOptions;
  /** One message with all files, or a message for each. */
  sendMode?: 'group' | 'individual';
  /** How the pictures of an album are shown. */
  mediaLayout?: 'grid' | 'slider';
}

export interface NewUpload {
  record: UploadMessageRecord;
  items: UploadItem[];
  /** The files that the page has, by upload id. */
  files: Map<string, File>;
}

/** Creates the messages for a request, in their order. The first one gets the text and the answered message. */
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
