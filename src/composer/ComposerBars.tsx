/** The lines above the text: the edited or answered message, errors, and running tasks. */

import type { Message } from '../core/records/message';
import { attachmentPreviewLabel } from '../core/text/kind-labels';
import { previewText } from '../core/text/preview-text';
import { emojifyText } from '../message/text/emoji';
import { updateEdit, useUnsavedEdits } from '../message/unsaved-edits';
import { cn } from '../ui/cn';
import { IconBtn } from '../ui/controls/IconBtn';
import { useDelayedFlag } from '../ui/hooks/use-delayed-flag';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './ComposerBars.module.css';

/**
 * Text made only of spaces counts as empty: after the trim nothing is left, so the placeholder is
 * shown instead of a blank line.
 */
export function EditBar({ message, onCancel }: { message: Message; onCancel: () => void }) {
  return (
    <div className={cn(styles.bar, styles.edit)}>
      <TCIcon name="edit" size={18} />
      <div className={styles.text}>
        <b>Редактирование сообщения</b>
        <span>{emojifyText(message.text.trim() || 'пустое сообщение', 16)}</span>
      </div>
      <IconBtn icon="close" size={18} title="Отменить редактирование" onClick={onCancel} />
    </div>
  );
}

interface ReplyBarProps {
  message: Message;
  /**
   * An empty quote counts like a missing one: the bar then previews the message's own text and
   * leaves out the quote mark.
   */
  quote?: string | null;
  onCancel?: () => void;
}

export function ReplyBar({ message, quote, onCancel }: ReplyBarProps) {
  // The user's own messages show "Вы" even if they carry an author name. An empty name falls
  // through to "Собеседник", because this uses || and not ??.
  const author = message.from === 'me' ? 'Вы' : message.author || 'Собеседник';
  return (
    <div className={styles.bar}>
      <TCIcon name="reply" size={18} />
      <div className={styles.text}>
        <b>{quote ? `❝ ${author}` : author}</b>
        <span>{emojifyText(previewText(quote || message.text, 0) || describeContent(message), 16)}</span>
      </div>
      <IconBtn icon="close" size={18} title="Отменить ответ" onClick={onCancel} />
    </div>
  );
}

/**
 * The last resort of ReplyBar, used when neither the quote nor the text gives a preview. A message
 * of kind "text" without a poll returns an empty string, so only the author is shown.
 */
function describeContent({ kind, poll, attachments = [] }: Message): string {
  if (poll) return `📊 ${poll.question}`;
  // The first attachment decides the kind, and the count covers them all: three attachments give
  // the first one's kind and 3. With none, the message's own kind is passed with 0.
  return kind === 'text' ? '' : attachmentPreviewLabel(attachments[0]?.kind ?? kind, attachments.length);
}

export function ErrorBanner({ text, onClose }: { text: string; onClose: () => void }) {
  return (
    <div className={cn(styles.bar, styles.error)} role="alert">
      <TCIcon name="warn" size={18} />
      <p className={styles.text}>{text}</p>
      <IconBtn icon="close" size={18} title="Закрыть ошибку отправки" onClick={onClose} />
    </div>
  );
}

/** Appears when the new files of an edited message take long. */
export function EditUploadLine({ chatId }: { chatId: string }) {
  // An edit counts only while it is uploading, so clearing isUploading with the button below also
  // takes the line away.
  const edit = useUnsavedEdits(({ edits }) =>
    Object.values(edits).find((one) => one.chatId === chatId && one.isUploading),
  );
  // The key is null while nothing uploads. It names the chat and not the edit, so the 4000 ms
  // belong to the chat's upload.
  const isSlow = useDelayedFlag(edit ? `upload:${chatId}` : null, 4000);
  if (!edit || !isSlow) return null;
  return (
    <div className={styles.progress} role="status">
      Загрузка...
      <button type="button" onClick={() => updateEdit(chatId, edit.message, { isUploading: false })}>
        Отмена
      </button>
    </div>
  );
}
