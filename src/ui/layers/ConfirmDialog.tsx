import { type ReactNode, useId, useRef } from 'react';
import { Btn } from '../controls/Btn';
import { Modal } from './Modal';
import styles from './ConfirmDialog.module.css';

export interface ConfirmDialogProps {
  title: ReactNode;
  /** Names what the question is about, because a list may have moved under the press. */
  subject?: ReactNode;
  message?: ReactNode;
  /** Options to choose before answering. */
  children?: ReactNode;
  confirmLabel?: string;
  /** Null removes this button, for messages that the user only has to read. */
  cancelLabel?: string | null;
  /** Whether "yes" deletes something. */
  danger?: boolean;
  onConfirm: () => void;
  onClose: () => void;
}

/** A question with two answers. Closing the dialog counts as "no". */
export function ConfirmDialog({
  title,
  subject,
  message,
  children,
  confirmLabel = 'Удалить',
  cancelLabel = 'Отмена',
  danger = true,
  onConfirm,
  onClose,
}: ConfirmDialogProps) {
  const isConfirmed = useRef(false);
  const messageId = useId();
  const hasMessage = message !== null && message !== undefined;

  const handleConfirm = () => {
    if (isConfirmed.current) return;
    isConfirmed.current = true;
    onConfirm();
    onClose();
  };

  return (
    <Modal
      isQuestion
      title={title}
      describedBy={hasMessage ? messageId : undefined}
      className={styles.dialog}
      onClose={onClose}
    >
      {hasMessage && (
        <div id={messageId} className={styles.message}>
          {subject && <p className={styles.subject}>{subject}</p>}
          {message}
        </div>
      )}
      {children}
      <div className={styles.actions}>
        {cancelLabel !== null && (
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- Enter must give the harmless answer
          <Btn variant="secondary" autoFocus onClick={onClose}>
            {cancelLabel}
          </Btn>
        )}
        <Btn data-guarded variant={danger ? 'danger' : 'primary'} onClick={handleConfirm}>
          {confirmLabel}
        </Btn>
      </div>
    </Modal>
  );
}
