/*
 * Draws a person as a button with a face, a name and, if there is one, a login; both the member
 * list and the post audiences use it.
 */
import { Face } from '../../people/Face';
import type { StatisticsPerson } from './statistics-api';
import styles from './Statistics.module.css';

interface StatisticsPersonButtonProps {
  person: StatisticsPerson;
  onOpenUserProfile?: (userId: string) => void;
}

/** A person in the statistics. A press opens the person's profile. */
export function StatisticsPersonButton({ person, onOpenUserProfile }: StatisticsPersonButtonProps) {
  const { userId, name, login } = person;
  // Destructuring takes the first whole code point, so an emoji at the start is not cut in half.
  // An empty name yields nothing, and the default "?" is used.
  const [firstLetter = '?'] = name;
  return (
    <button type="button" className={styles.person} onClick={() => onOpenUserProfile?.(userId)}>
      <Face id={userId} name={name} initials={firstLetter.toUpperCase()} size={32} />
      <b>{name}</b>
      {login && <span className={styles.muted}>@{login}</span>}
    </button>
  );
}
