import { type MouseEvent, useState } from 'react';
import type { Message } from '../../core/records/message';
import { TCIcon } from '../../ui/look/TCIcon';
import { shielded } from '../../ui/second-press';
import styles from './MessageStatusIcon.module.css';

interface MessageStatusIconProps {
  msg: Message;
  /** When this is off, the user does not see who has read a message. */
  readReceipts: boolean;
  forceRead?: boolean;
  onRetry?: () => void;
  onCancel?: () => void;
}

/** The delivery of the user's own message. The user can send a failed message again, and cancel an unsent one. */
export function MessageStatusIcon({ msg, readReceipts, forceRead, onRetry, onCancel }: MessageStatusIconProps) {
  const isFailed = msg.failed || msg.localOnly;
  const [hasFailed, setHasFailed] = useState(isFailed);
  if (isFailed && !hasFailed) setHasFailed(true);
  if (msg.system || msg.from !== 'me') return null;
  const press = (action: (() => void) | undefined) => (event: MouseEvent) => {
    event.stopPropagation();
    action?.();
  };

  if (isFailed) {
    return (
      <button
        type="button"
        data-message-action
        title="Не отправлено — нажмите, чтобы повторить"
        className={styles.statusFailed}
        onClick={press(onRetry)}
      >
        <TCIcon name="warn" size={14} />
        Повторить
      </button>
    );
  }
  if (msg.pending) {
    return (
      <button
        // Without a key, this would be the same element as the button above, with its focus. Enter would then cancel.
        key="cancel"
        type="button"
        // A second press on "Повторить" is not meant for this button.
        data-guarded={hasFailed || undefined}
        data-message-action
        title="Отменить отправку"
        aria-label="Отменить отправку сообщения"
        className={styles.statusPending}
        onClick={shielded(press(onCancel))}
      >
        <TCIcon name="clock" size={12} />
        <TCIcon name="close" size={14} />
      </button>
    );
  }

  if (msg.scheduledAt) return <TCIcon name="clock" size={12} label="Запланировано" />;
  const isRead = forceRead || (readReceipts && msg.status === 'read');
  if (isRead) return <TCIcon name="delivered" size={15} label="Прочитано" className={styles.statusRead} />;
  const isDelivered = msg.status === 'delivered' || msg.status === 'read';
  if (isDelivered) return <TCIcon name="delivered" size={15} label="Доставлено" />;
  return <TCIcon name="check-single" size={14} label="Отправлено" className={styles.statusSent} />;
}
