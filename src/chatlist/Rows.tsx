import type { ReactNode } from 'react';
import { cn } from '../ui/cn';
import { type IconName, TCIcon } from '../ui/TCIcon';
import { Toggle } from '../ui/Toggle';
import styles from './Rows.module.css';

export type RowTone = 'green' | 'orange' | 'purple' | 'red' | 'neutral';

interface RowProps {
  icon: IconName;
  /** Colour of the tile behind the icon; blue by default. */
  tone?: RowTone;
  title: string;
  /** The second line. */
  note?: ReactNode;
}

/** A row that leads somewhere; `isCurrent` when the user has just been there. */
export function LinkRow({ onClick, isCurrent, ...row }: RowProps & { onClick: () => void; isCurrent?: boolean }) {
  return (
    <button type="button" aria-current={isCurrent && 'page'} className={styles.row} onClick={onClick}>
      <Content {...row} />
      <TCIcon name="chev-r" size={18} className={styles.chevron} />
    </button>
  );
}

/** A row that switches something on and off. */
export function SwitchRow({ on, onChange, ...row }: RowProps & { on: boolean; onChange: (on: boolean) => void }) {
  return (
    <div className={styles.row}>
      <Content {...row} />
      <Toggle on={on} onChange={onChange} label={row.title} />
    </div>
  );
}

function Content({ icon, tone, title, note }: RowProps) {
  return (
    <>
      <span className={cn(styles.tile, tone && styles[tone])}>
        <TCIcon name={icon} size={18} />
      </span>
      <span className={styles.text}>
        <b>{title}</b>
        {note !== undefined && note !== '' && <span className={styles.note}>{note}</span>}
      </span>
    </>
  );
}
