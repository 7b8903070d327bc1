import { type ReactNode, useState } from 'react';
import { JsonText } from '../ui/controls/JsonText';
import { cn } from '../ui/cn';
import type { Tone } from './dev-tables';
import styles from './Devtools.module.css';

export interface JournalItem {
  key: string;
  /** What kind of entry it is, or how it went. */
  mark: ReactNode;
  tone: Tone;
  text: string;
  ts: number;
  note?: string;
  /** Opens below the row; a row without it stays shut. */
  details?: string;
}

interface JournalListProps {
  label: string;
  items: readonly JournalItem[];
  /** Stands where the list would be. */
  empty: string;
}

/** Entries of a journal, one of them open at a time. */
export function JournalList({ label, items, empty }: JournalListProps) {
  const [openKey, setOpenKey] = useState<string | null>(null);
  if (items.length === 0) return <p className={styles.empty}>{empty}</p>;
  return (
    <ul className={styles.journal} aria-label={label}>
      {items.map(({ key, mark, tone, text, ts, note, details }) => (
        <li key={key}>
          <button
            type="button"
            aria-expanded={details ? openKey === key : undefined}
            onClick={() => setOpenKey(openKey === key ? null : key)}
          >
            <b className={cn(styles[tone])}>{mark}</b>
            <span>
              {text}
              {note && <small>{note}</small>}
            </span>
            <time>{TIME.format(ts)}</time>
          </button>
          {details && openKey === key && <JsonText>{details}</JsonText>}
        </li>
      ))}
    </ul>
  );
}

const TIME = new Intl.DateTimeFormat('ru-RU', { hour: '2-digit', minute: '2-digit', second: '2-digit' });

export const asJson = (value: unknown): string => JSON.stringify(value, null, 2) ?? '—';
