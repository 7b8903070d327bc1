import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import { IconBtn } from '../ui/controls/IconBtn';
import { Notice } from '../ui/controls/Notice';
import { useGrowingList } from '../ui/hooks/use-growing-list';
import { useDismissKeys } from '../ui/layers/use-dismiss-keys';
import { useReturningFocus } from '../ui/layers/use-focus-inside';
import styles from './PeoplePart.module.css';

interface PeoplePartProps {
  title: string;
  emptyText: string;
  isLoading: boolean;
  children: readonly ReactNode[];
  onClose: () => void;
}

const STEP = 50;

/** A list of people that covers the profile. */
export function PeoplePart({ title, emptyText, isLoading, children, onClose }: PeoplePartProps) {
  const part = useRef<HTMLElement>(null);
  const { shown, end } = useGrowingList(children, STEP);
  useDismissKeys(onClose);
  useFocusOnPart(part);
  return (
    <section ref={part} tabIndex={-1} className={styles.part} aria-label={title}>
      <header className={styles.head}>
        <IconBtn icon="back" title="Назад" onClick={onClose} />
        <h3>{title}</h3>
      </header>
      <div className={styles.list}>
        {shown}
        {children.length === 0 && isLoading && <Notice state="loading" title="Загрузка..." />}
        {children.length === 0 && !isLoading && <Notice state="empty" title={emptyText} />}
        <div ref={end} />
      </div>
    </section>
  );
}

/**
 * Moves the keyboard focus into the list, and back when the list closes. Otherwise it would stay in the covered
 * profile.
 */
function useFocusOnPart(part: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const list = part.current;
    const covered = [...(list?.parentElement?.children ?? [])].filter((element) => element !== list);
    for (const element of covered) element.toggleAttribute('inert', true);
    list?.focus({ preventScroll: true });
    return () => {
      for (const element of covered) element.removeAttribute('inert');
    };
  }, [part]);
  // Has to run after the effect above, because covered elements cannot take the focus.
  useReturningFocus(part);
}

export const personRow = styles.person;
export const roleTag = styles.role;
