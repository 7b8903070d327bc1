import { messageOf } from '../core/api/api-errors';
import type { Chat } from '../core/records/chat';
import { vibrateNotification } from '../platform/browser/haptics';
import { uploadQueue } from '../upload/upload-queue';
import type { PendingAttachment } from './attaching/trays';
import type { ComposerTarget } from './send-composer-message';
import type { SendOptions } from './sending/outbox';

interface WrittenMessage {
  text: string;
  files: readonly PendingAttachment[];
  options?: SendOptions;
  /** Whether pictures and videos are shown one at a time and not side by side. */
  isSlider?: boolean;
}

/**
 * Gives a new message to the queue that sends it. A message with files goes to the upload queue. A text goes through the
 * conversation to the outbox. Resolves when the message is safely stored on this device; fails with a text for the user.
 */
export async function queueNewMessage(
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

/** Whether the user can choose how the files are shown. */
export const hasAlbum = (files: readonly PendingAttachment[]): boolean =>
  files.filter(({ kind }) => kind === 'photo' || kind === 'video').length > 1;

const CONNECTION_WORDS =
  /unable to resolve host|no address associated with hostname|failed to fetch|network error|offline|socket connection timeout/i;

function describeFailure(error: Error, hasFiles: boolean): string {
  if (CONNECTION_WORDS.test(error.message)) {
    return 'Нет связи с сервером. Проверьте подключение и повторите отправку. Текст и вложения сохранены в поле ввода.';
  }
  return messageOf(error, hasFiles ? 'Не удалось прикрепить медиа' : 'Не удалось отправить сообщение');
}
