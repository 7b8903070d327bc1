import type { FormEvent, ReactNode } from 'react';
import { type IconName, TCIcon } from '../look/TCIcon';
import styles from './Card.module.css';

export interface CardProps {
  title?: string;
  icon?: IconName;
  /** Stands beside the title. */
  action?: ReactNode;
  children: ReactNode;
}

/** A framed part of a page: rows, or the fields of a `CardForm`. */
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

/** Fields below each other inside a card. */
export function CardForm({ onSubmit, children }: CardFormProps) {
  const handleSubmit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    onSubmit(event.currentTarget);
  };
  return (
    <form noValidate className={styles.form} onSubmit={handleSubmit}>
      {children}
    </form>
  );
}

interface CardFormProps {
  onSubmit: (form: HTMLFormElement) => void;
  children: ReactNode;
}

/** The cards of a page. Each child is a column, so that a row which opens moves only what is below it. */
export function CardColumns({ children }: { children: ReactNode }) {
  return <div className={styles.columns}>{children}</div>;
}
