import type { ReactNode } from 'react';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './Settings.module.css';

/** The end of a row that opens a choice: what is chosen now, and an arrow. */
export function SettingsValueChevron({ value }: { value: ReactNode }) {
  return (
    <span className={styles.value}>
      {value}
      <TCIcon name="chev-r" size={17} />
    </span>
  );
}
