import type { ReactNode } from 'react';
import styles from './LinkCard.module.css';

/** The page for a link from outside the app. It has one card in the middle. */
export function LinkPage({ children }: { children: ReactNode }) {
  return (
    <main className={styles.page}>
      <div className={styles.card}>{children}</div>
    </main>
  );
}

/** Stands here until the code of the page has loaded, so it needs nothing of it. */
export function LinkLoading() {
  return (
    <LinkPage>
      <p role="status" className={styles.text}>
        Загрузка…
      </p>
    </LinkPage>
  );
}
