import { type ReactNode, useRef } from 'react';
import { Btn } from '../controls/Btn';
import { Modal } from './Modal';
import { useTabLoop } from './use-focus-inside';
import styles from './ConfirmDialog.module.css';

export interface ConfirmDialogProps {
  title: ReactNode;
  message?: ReactNode;
  /** What can be chosen before answering. */
  children?: ReactNode;
  confirmLabel?: string;
  /** Null leaves one answer, for what people only have to read. */
  cancelLabel?: string | null;
  /** Whether the answer "yes" destroys something. */
  danger?: boolean;
  onConfirm: () => void;
  onClose: () => void;
}

/** A question with two answers; whatever closes it counts as "no". */
export function ConfirmDialog({
  title,
  message,
  children,
  confirmLabel = 'Удалить',
  cancelLabel = 'Отмена',
  danger = true,
  onConfirm,
  onClose,
}: ConfirmDialogProps) {
  const isConfirmed = useRef(false);
  const body = useRef<HTMLDivElement>(null);
  useTabLoop(body);

  const handleConfirm = () => {
    if (isConfirmed.current) return;
    isConfirmed.current = true;
    onConfirm();
    onClose();
  };

  return (
    <Modal isQuestion title={title} className={styles.dialog} onClose={onClose}>
      <div ref={body}>
        {message !== null && message !== undefined && <div className={styles.message}>{message}</div>}
        {children}
        <div className={styles.actions}>
          {cancelLabel !== null && (
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- the harmless answer is the one that Enter gives
            <Btn variant="secondary" autoFocus onClick={onClose}>
              {cancelLabel}
            </Btn>
          )}
          <Btn variant={danger ? 'danger' : 'primary'} onClick={handleConfirm}>
            {confirmLabel}
          </Btn>
        </div>
      </div>
    </Modal>
  );
}
