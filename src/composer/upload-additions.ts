/*
 * Uploads files one after another and returns either all the results or none: a failure or an
 * abort hands the finished ones to cleanup and reaches the caller as a `Refusal`.
 */
import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import type { Attachment } from '../core/records/message';
import { isReadableFile } from '../platform/phone/files';
import { Refusal } from '../ui/layers/refusals';
import type { PendingAttachment } from './attaching/trays';

/** Uploads the files that are added to an edited message. */
export async function uploadAdditions(files: readonly PendingAttachment[], signal: AbortSignal): Promise<Attachment[]> {
  const uploaded: Attachment[] = [];
  try {
    // One at a time, so the results keep the order of `files`, and `uploaded` holds exactly what
    // cleanup must remove.
    for (const file of files) uploaded.push(await uploadAddition(file, signal));
    // An abort may come just after the last upload has finished. Without this check, its files
    // would be returned.
    signal.throwIfAborted();
    return uploaded;
  } catch (error) {
    void cleanupUploadedMedia(uploaded);
    throw new Refusal('Не удалось загрузить вложения', error);
  }
}

async function uploadAddition(added: PendingAttachment, signal: AbortSignal): Promise<Attachment> {
  const { file, path, name, mime, size, kind } = added;
  // A `file` must still be readable; without one, a non-empty `path` is required.
  if (file ? !(await isReadableFile(file)) : !path) throw new Error('Не удалось прочитать вложение');
  const { uploadMedia, uploadNativePickedMedia } = await import('../upload/upload-media');
  const options = { preserveOriginal: true, signal };
  const attachments = file
    ? await uploadMedia([file], undefined, options)
    : await uploadNativePickedMedia({ path: path ?? '', name, mime, size, kind }, undefined, options);
  const [attachment] = attachments ?? [];
  if (!attachment?.url) throw new Error('Сервер не вернул вложение');
  // The kind from the tray replaces the one in the upload's result.
  return { ...attachment, kind };
}
