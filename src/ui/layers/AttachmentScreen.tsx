import { type ReactNode, useId, useRef, useState } from 'react';
import { cn } from '../cn';
import { IconBtn } from '../controls/IconBtn';
import { useCover } from './covers';
import { Layer } from './Layer';
import { useFocusInside } from './use-focus-inside';
import { useModalDismiss } from './use-modal-dismiss';
import { useOutsidePress } from './use-outside-press';
import styles from './AttachmentScreen.module.css';

interface AttachmentScreenProps {
  title: string;
  onClose: () => void;
  /** Returns to the photos and videos instead of closing. */
  onBack?: () => void;
  footer?: ReactNode;
  /** Gives the body the colour of the page, for content with its own cards. */
  canvas?: boolean;
  /** Whether the screen is only as high as its content in a wide window. */
  isShort?: boolean;
  /** Whether the next screen of this kind has the same texts again. */
  keepsTexts?: boolean;
  children?: ReactNode;
}

/** The frame of the screens for creating an attachment: camera, contact, poll and location. */
export function AttachmentScreen({
  title,
  onClose,
  onBack,
  footer,
  canvas,
  isShort,
  keepsTexts,
  children,
}: AttachmentScreenProps) {
  const screen = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const outside = useOutsidePress(onClose);
  const [isWhole] = useState(() => matchMedia('(max-width: 767px)').matches);
  useModalDismiss(screen, onClose);
  useCover(keepsTexts ? null : screen, onClose, { isWhole });
  useFocusInside(screen);

  return (
    <Layer>
      <div className={styles.ground} role="presentation" {...outside}>
        <div
          ref={screen}
          role="dialog"
          aria-modal="true"
          aria-labelledby={titleId}
          tabIndex={-1}
          className={cn(styles.screen, canvas && styles.canvas, isShort && styles.short)}
        >
          <header className={styles.head}>
            <IconBtn icon="close" title={onBack ? 'К фото и видео' : 'Закрыть'} onClick={onBack ?? onClose} />
            <h2 id={titleId} className={styles.title}>
              {title}
            </h2>
          </header>
          <div className={styles.body}>{children}</div>
          {footer && <footer className={styles.footer}>{footer}</footer>}
        </div>
      </div>
    </Layer>
  );
}
