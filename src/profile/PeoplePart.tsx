import { type ReactNode, useEffect, useRef } from 'react';
import { IconBtn } from '../ui/controls/IconBtn';
import { Notice } from '../ui/controls/Notice';
import { useDismissKeys } from '../ui/layers/use-dismiss-keys';
import styles from './PeoplePart.module.css';

interface PeoplePartProps {
  title: string;
  emptyText: string;
  isLoading: boolean;
  children: readonly ReactNode[];
  onClose: () => void;
}

/** A list of people that lies over the profile. */
export function PeoplePart({ title, emptyText, isLoading, children, onClose }: PeoplePartProps) {
  const part = useRef<HTMLElement>(null);
  useDismissKeys(onClose);
  useEffect(() => part.current?.focus({ preventScroll: true }), []);
  return (
    <section ref={part} tabIndex={-1} className={styles.part} aria-label={title}>
      <header className={styles.head}>
        <IconBtn icon="back" title="Назад" onClick={onClose} />
        <h3>{title}</h3>
      </header>
      <div className={styles.list}>
        {children}
        {children.length === 0 && isLoading && <Notice state="loading" title="Загрузка..." />}
        {children.length === 0 && !isLoading && <Notice state="empty" title={emptyText} />}
      </div>
    </section>
  );
}

export const personRow = styles.person;
export const roleTag = styles.role;
