import type { ReactNode } from 'react';
import styles from './PageMessage.module.css';

interface PageMessageProps {
  title: string;
  text: string;
  /** Buttons for the next step. */
  children: ReactNode;
}

/** A short message on an otherwise empty page. */
export function PageMessage({ title, text, children }: PageMessageProps) {
  return (
    <main className={styles.page}>
      <div className={styles.message}>
        <h1>{title}</h1>
        <p>{text}</p>
        <div className={styles.actions}>{children}</div>
      </div>
    </main>
  );
}
