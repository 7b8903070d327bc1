import type { ReactNode } from 'react';
import styles from './GateFrame.module.css';

/** The ground of the screens that stand before the app: a column in the middle of an otherwise empty window. */
export function GateFrame({ children }: { children: ReactNode }) {
  return (
    <main className={styles.ground}>
      <div className={styles.column}>{children}</div>
    </main>
  );
}
