/** The rows of settings and menus: an icon, what it is about, and what can be done with it. */

import type { ReactElement, ReactNode } from 'react';
import { cn } from '../cn';
import { IconTile, type TileTone } from '../look/IconTile';
import { type IconName, TCIcon } from '../look/TCIcon';
import { Toggle } from './Toggle';
import styles from './Rows.module.css';

interface RowProps {
  /** A name of the icon set, or a picture that stands in the icon's place. */
  icon: IconName | ReactElement;
  /** Colour of the tile behind the icon; blue by default. */
  tone?: TileTone;
  title: string;
  /** The second line. */
  note?: ReactNode;
}

/** A row with controls of its own at the end. */
export function Row({ children, ...row }: RowProps & { children?: ReactNode }) {
  return (
    <div className={styles.row}>
      <Content {...row} />
      {children}
    </div>
  );
}

interface LinkRowProps extends RowProps {
  onClick: () => void;
  /** The user has just been there. */
  isCurrent?: boolean;
  /** Given when the row opens something below itself. */
  isOpen?: boolean;
  /** Whether it does something that cannot be taken back. */
  danger?: boolean;
  disabled?: boolean;
  /** What is chosen now, where the row opens a choice. */
  value?: ReactNode;
}

/** A row that leads somewhere or does something. */
export function LinkRow({ onClick, isCurrent, isOpen, danger, disabled, value, ...row }: LinkRowProps) {
  return (
    <button
      type="button"
      aria-current={isCurrent && 'page'}
      aria-expanded={isOpen}
      disabled={disabled}
      className={cn(styles.row, danger && styles.danger)}
      onClick={onClick}
    >
      <Content {...row} tone={danger ? 'red' : row.tone} />
      <span className={styles.value}>
        {value}
        <TCIcon name="chev-r" size={17} />
      </span>
    </button>
  );
}

/** A row that switches something on and off. */
export function SwitchRow({
  on,
  onChange,
  disabled,
  ...row
}: RowProps & { on: boolean; onChange: (on: boolean) => void; disabled?: boolean }) {
  return (
    <Row {...row}>
      <Toggle on={on} onChange={onChange} disabled={disabled} label={row.title} />
    </Row>
  );
}

function Content({ icon, tone, title, note }: RowProps) {
  return (
    <>
      {typeof icon === 'string' ? <IconTile icon={icon} tone={tone} /> : icon}
      <span className={styles.text}>
        <b>{title}</b>
        {note !== undefined && note !== '' && <span className={styles.note}>{note}</span>}
      </span>
    </>
  );
}
