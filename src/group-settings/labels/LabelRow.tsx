import { useId } from 'react';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Toggle, type ToggleProps } from '../../ui/controls/Toggle';
import styles from './Labels.module.css';

interface LabelRowProps {
  title: string;
  color?: string;
  /** The switch at the end of the row. */
  toggle?: ToggleProps;
  /** Set when the user may delete the entry. */
  onDelete?: () => void;
  deleteTitle?: string;
}

/** A topic or a status in a list. */
export function LabelRow({ title, color, toggle, onDelete, deleteTitle }: LabelRowProps) {
  const toggleId = useId();
  return (
    <li className={styles.row}>
      <span className={styles.dot} style={{ color }} />
      {toggle ? (
        <label htmlFor={toggleId} className={styles.title}>
          {title}
        </label>
      ) : (
        <span className={styles.title}>{title}</span>
      )}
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
      {toggle && <Toggle {...toggle} id={toggleId} label={title} />}
    </li>
  );
}
