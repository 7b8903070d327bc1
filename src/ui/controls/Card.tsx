import type { FormEvent, ReactNode } from 'react';
import { type IconName, TCIcon } from '../look/TCIcon';
import styles from './Card.module.css';

interface CardProps {
  title?: string;
  icon?: IconName;
  /** Shown beside the title. */
  action?: ReactNode;
  children: ReactNode;
}

/** A framed part of a page. Contains rows, or the fields of a `CardForm`. */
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

/** Fields inside a card, one below the other. */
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

/** The cards of a page. Each child is a column, so that an opened row moves only the cards below it. */
export function CardColumns({ children }: { children: ReactNode }) {
  return <div className={styles.columns}>{children}</div>;
}
