import { messageOf } from '../core/api/api-errors';
import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import type { Attachment } from '../core/records/message';
import { createTurns } from '../core/stores/turns';
import { isReadableFile } from '../platform/phone/files';
import { dropPendingAttachments, type PendingAttachment, pendingAttachments } from './attaching/trays';
import type { ComposerTarget } from './send-composer-message';

import { Refusal } from '../ui/layers/refusals';
/** Who corrects a message again at once must not get the older text back, nor the same files twice. */
const edits = createTurns();

/** Saves an edited message with the new files from its tray. Fails with a message for the user. */
export const saveEditedMessage = (
  messageId: string,
  text: string,
  trayId: string,
  onEdit: ComposerTarget['onEdit'],
  signal: AbortSignal,
): Promise<void> =>
  edits.take([messageId], async () => {
    const files = pendingAttachments(trayId);
    const uploaded: Attachment[] = [];
    try {
      for (const file of files) uploaded.push(await uploadAddition(file, signal));
      signal.throwIfAborted();
      await onEdit?.(messageId, text, files.length > 0 ? uploaded : undefined);
    } catch (error) {
      if (uploaded.length > 0) void cleanupUploadedMedia(uploaded);
      throw new Refusal(messageOf(error, 'Не удалось сохранить сообщение'), error);
    }
    dropPendingAttachments(trayId, files);
  });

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
