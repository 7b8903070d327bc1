import type { ReactNode } from 'react';
import { IconBtn } from '../../ui/controls/IconBtn';
import styles from './Labels.module.css';

interface LabelRowProps {
  title: string;
  color?: string;
  /** Shown at the end of the row. */
  children?: ReactNode;
  /** Set when the user may delete the entry. */
  onDelete?: () => void;
  deleteTitle?: string;
}

/** A topic or a status in a list. */
export function LabelRow({ title, color, children, onDelete, deleteTitle }: LabelRowProps) {
  return (
    <li className={styles.row}>
      <span className={styles.dot} style={{ color }} />
      <span className={styles.title}>{title}</span>
      {onDelete && (
        <IconBtn
          icon="trash"
          size={18}
          title={deleteTitle}
          aria-label={`${deleteTitle} «${title}»`}
          className={styles.delete}
          onClick={onDelete}
        />
      )}
      {children}
    </li>
  );
}
