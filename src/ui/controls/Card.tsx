import type { ReactNode } from 'react';
import { type IconName, TCIcon } from '../look/TCIcon';
import styles from './Card.module.css';

export interface CardProps {
  title?: string;
  icon?: IconName;
  /** Stands beside the title. */
  action?: ReactNode;
  children: ReactNode;
}

/** A framed part of a page. */
export function Card({ title, icon, action, children }: CardProps) {
  return (
    <section className={styles.card}>
      {title !== undefined && (
        <div className={styles.head}>
          {icon && <TCIcon name={icon} size={18} />}
          <h3>{title}</h3>
          {action}
        </div>
      )}
      {children}
    </section>
  );
}
