import { memo, type ReactNode, useState } from 'react';
import { momentFormat } from '../core/stores/date-formats';
import { JsonText } from '../ui/controls/JsonText';
import { cn } from '../ui/cn';
import type { Tone } from './dev-tables';
import styles from './Devtools.module.css';

export interface JournalItem {
  key: string;
  /** The kind or the outcome of the entry. */
  mark: ReactNode;
  tone: Tone;
  text: string;
  ts: number;
  note?: string;
  /** Shown when the row is opened. A row without details cannot be opened. */
  details?: () => string;
}

interface JournalListProps {
  label: string;
  items: readonly JournalItem[];
  /** Shown when there are no entries. */
  empty: string;
}

/** The entries of a journal. At most one is open. An entry is drawn again only when its item changes. */
export function JournalList({ label, items, empty }: JournalListProps) {
  const [openKey, setOpenKey] = useState<string | null>(null);
  if (items.length === 0) return <p className={styles.empty}>{empty}</p>;
  return (
    <ul className={styles.journal} aria-label={label}>
      {items.map((item) => (
        <JournalRow key={item.key} item={item} isOpen={openKey === item.key} onToggle={setOpenKey} />
      ))}
    </ul>
  );
}

interface JournalRowProps {
  item: JournalItem;
  isOpen: boolean;
  onToggle: (openKey: string | null) => void;
}

const JournalRow = memo(function JournalRow({ item, isOpen, onToggle }: JournalRowProps) {
  const { key, mark, tone, text, ts, note, details } = item;
  return (
    <li>
      <button type="button" aria-expanded={details ? isOpen : undefined} onClick={() => onToggle(isOpen ? null : key)}>
        <b className={cn(styles[tone])}>{mark}</b>
        <span>
          {text}
          {note && <small>{note}</small>}
        </span>
        <time>{TIME.format(ts)}</time>
      </button>
      {details && isOpen && <JsonText>{details()}</JsonText>}
    </li>
  );
});

const TIME = momentFormat({ hour: '2-digit', minute: '2-digit', second: '2-digit' });

export const asJson = (value: unknown): string => JSON.stringify(value, null, 2) ?? '—';
