/** The two ways of what was written: to the chat as a new message, or into one that is there already. */

import { messageOf } from '../core/api/api-errors';
import { cleanupUploadedMedia } from '../core/api/media-cleanup';
import type { Chat } from '../core/records/chat';
import type { Attachment } from '../core/records/message';
import { vibrateNotification } from '../platform/haptics';
import { uploadQueue } from '../upload/upload-queue';
import type { PendingAttachment } from './attaching/trays';
import type { ComposerTarget } from './send-composer-message';
import type { SendOptions } from './sending/outbox';

export interface WrittenMessage {
  text: string;
  files: readonly PendingAttachment[];
  options?: SendOptions;
  /** Pictures and films to leaf through, instead of side by side. */
  isSlider?: boolean;
}

/** Resolves once the message would survive a crash; fails with what to tell the user. */
export async function sendNewMessage(
  { chat, ...target }: ComposerTarget & { chat: Chat },
  { text, files, options, isSlider }: WrittenMessage,
): Promise<void> {
  const replyToId = target.replyTo?.id;
  try {
    const isSent =
      files.length > 0
        ? await uploadQueue.queueMessage({
            chatId: chat.id,
            text,
            attachments: files,
            replyToId,
            opts: options,
            sendMode: 'group',
            mediaLayout: isSlider && hasAlbum(files) ? 'slider' : 'grid',
          })
        : await target.onSend?.(text, [], replyToId, options);
    if (!isSent) throw new Error('Не удалось отправить сообщение');
    vibrateNotification('success');
  } catch (error) {
    vibrateNotification('error');
    throw new Error(describeFailure(error as Error, files.length > 0), { cause: error });
  }
}

/** Whether the files can be shown in more than one way. */
export const hasAlbum = (files: readonly PendingAttachment[]): boolean =>
  files.filter(({ kind }) => kind === 'photo' || kind === 'video').length > 1;

/** Saves an edited message with the files that were added to it; fails with what to tell the user. */
export async function saveEditedMessage(
  { onEdit }: ComposerTarget,
  text: string,
  files: readonly PendingAttachment[],
  signal: AbortSignal,
): Promise<void> {
  const failure = 'Не удалось сохранить сообщение';
  const uploaded: Attachment[] = [];
  try {
    for (const file of files) uploaded.push(await uploadAddition(file, signal));
    signal.throwIfAborted();
    if ((await onEdit?.(text, files.length > 0 ? uploaded : undefined)) === false) throw new Error(failure);
  } catch (error) {
    if (uploaded.length > 0) void cleanupUploadedMedia(uploaded);
    throw new Error(messageOf(error, failure), { cause: error });
  }
}

async function uploadAddition(added: PendingAttachment, signal: AbortSignal): Promise<Attachment> {
  const { file, path, name, mime, size, kind } = added;
  if (!file && !path) throw new Error('Не удалось прочитать вложение');
  const { uploadMedia, uploadNativePickedMedia } = await import('../upload/upload-media');
  const options = { preserveOriginal: true, signal };
  const attachments = file
    ? await uploadMedia([file], undefined, options)
    : await uploadNativePickedMedia({ path: path ?? '', name, mime, size, kind }, undefined, options);
  const [attachment] = attachments ?? [];
  if (!attachment?.url) throw new Error('Сервер не вернул вложение');
  return { ...attachment, kind };
}

const CONNECTION_WORDS =
  /unable to resolve host|no address associated with hostname|failed to fetch|network error|offline|socket connection timeout/i;

function describeFailure(error: Error, hasFiles: boolean): string {
  if (CONNECTION_WORDS.test(error.message)) {
    return 'Нет связи с сервером. Проверьте подключение и повторите отправку. Текст и вложения сохранены в поле ввода.';
  }
  return messageOf(error, hasFiles ? 'Не удалось прикрепить медиа' : 'Не удалось отправить сообщение');
}
