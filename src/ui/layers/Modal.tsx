import { type ReactNode, useId, useRef } from 'react';
import { cn } from '../cn';
import { IconBtn } from '../controls/IconBtn';
import { useCover } from './covers';
import { Layer } from './Layer';
import { useFocusInside } from './use-focus-inside';
import { useModalDismiss } from './use-modal-dismiss';
import { useOutsidePress } from './use-outside-press';
import styles from './Modal.module.css';

interface ModalProps {
  title?: ReactNode;
  /** Shown before the title. */
  headerStart?: ReactNode;
  /** The accessible name of a dialog without a title. */
  label?: string;
  /** The id of the element that says what the dialog is about. */
  describedBy?: string;
  /** Can set --modal-width, --modal-max-width and --modal-radius. */
  className?: string;
  /** Hides the close button, because a question has its own answers. */
  isQuestion?: boolean;
  /** For what only the user may close: it would be lost otherwise. */
  isKept?: boolean;
  onClose: () => void;
  /** Called by Escape and "back", if they should not close the dialog. */
  onBack?: () => void;
  /** Called by a press beside the dialog, if it should not close the dialog. */
  onPressOutside?: () => void;
  /** Closes the dialog for what opens below it, if the others only lead a step back. */
  onUncover?: () => void;
  children?: ReactNode;
}

/** The frame of every dialog. In a wide window, it is a card in the middle; on a phone, a sheet at the bottom. */
export function Modal({
  title,
  headerStart,
  label,
  describedBy,
  className,
  isQuestion,
  isKept,
  onClose,
  onBack,
  onPressOutside,
  onUncover = onPressOutside ?? onClose,
  children,
}: ModalProps) {
  const box = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const outside = useOutsidePress(onPressOutside ?? onClose);
  useModalDismiss(box, onBack ?? onClose);
  useCover(box, onUncover, { enabled: !isKept });
  useFocusInside(box);

  return (
    <Layer>
      <div className={styles.backdrop} role="presentation" {...outside}>
        <div
          ref={box}
          role="dialog"
          aria-modal="true"
          aria-labelledby={title ? titleId : undefined}
          aria-label={title ? undefined : label}
          aria-describedby={describedBy}
          tabIndex={-1}
          className={cn(styles.box, className)}
        >
          <div className={styles.handle} />
          {(title || headerStart) && (
            <div className={styles.head}>
              {headerStart}
              <h3 id={titleId} className={styles.title}>
                {title}
              </h3>
              {!isQuestion && <IconBtn icon="close" title="Закрыть" onClick={onClose} />}
            </div>
          )}
          {children}
        </div>
      </div>
    </Layer>
  );
}
