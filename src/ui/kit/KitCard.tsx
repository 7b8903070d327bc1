/*
 * Frames a group of samples as a section with its title above them.
 */
import type { ReactNode } from 'react';
import styles from './Kit.module.css';

export function KitCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className={styles.card}>
      <h3>{title}</h3>
      {children}
    </section>
  );
}
