import type { ReactNode } from 'react';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './Settings.module.css';

/** Says below a row what has failed. */
export const FailureLine = ({ children }: { children: ReactNode }) => (
  <p role="alert" className={styles.failure}>
    <TCIcon name="warn" size={16} />
    {children}
  </p>
);
