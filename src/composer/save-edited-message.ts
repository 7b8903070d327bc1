import { Refusal } from '../chats/refusals';
import { messageOf } from '../core/api/api-errors';
import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import type { Attachment } from '../core/records/message';
import { isReadableFile } from '../platform/phone/files';
import type { PendingAttachment } from './attaching/trays';
import type { ComposerTarget } from './send-composer-message';

/** Saves an edited message with its new files. Fails with a message for the user. */
export async function saveEditedMessage(
  { editingMsg, onEdit }: ComposerTarget,
  text: string,
  files: readonly PendingAttachment[],
  signal: AbortSignal,
): Promise<void> {
  const failure = 'Не удалось сохранить сообщение';
  const uploaded: Attachment[] = [];
  try {
    for (const file of files) uploaded.push(await uploadAddition(file, signal));
    signal.throwIfAborted();
    if (editingMsg) await onEdit?.(editingMsg.id, text, files.length > 0 ? uploaded : undefined);
  } catch (error) {
    if (uploaded.length > 0) void cleanupUploadedMedia(uploaded);
    throw new Refusal(messageOf(error, failure), error);
  }
}

async function uploadAddition(added: PendingAttachment, signal: AbortSignal): Promise<Attachment> {
  const { file, path, name, mime, size, kind } = added;
  if (file ? !(await isReadableFile(file)) : !path) throw new Error('Не удалось прочитать вложение');
  const { uploadMedia, uploadNativePickedMedia } = await import('../upload/upload-media');
  const options = { preserveOriginal: true, signal };
  const attachments = file
    ? await uploadMedia([file], undefined, options)
    : await uploadNativePickedMedia({ path: path ?? '', name, mime, size, kind }, undefined, options);
  const [attachment] = attachments ?? [];
  if (!attachment?.url) throw new Error('Сервер не вернул вложение');
  return { ...attachment, kind };
}
