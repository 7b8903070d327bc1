/** The rows of settings and menus, with an icon, a title and controls. */

import type { ReactElement, ReactNode } from 'react';
import { cn } from '../cn';
import { shieldFromSecondPress } from '../second-press';
import { IconTile, type TileTone } from '../look/IconTile';
import { type IconName, TCIcon } from '../look/TCIcon';
import { Words } from '../look/Words';
import { ToggleLine } from './Toggle';
import styles from './Rows.module.css';

interface RowProps {
  /** The name of an icon, or a picture to show instead. */
  icon: IconName | ReactElement;
  /** The colour of the tile behind the icon. Blue by default. */
  tone?: TileTone;
  title: string;
  /** The second line. */
  note?: ReactNode;
}

/** A row with its own controls at the end. */
export function Row({ children, ...row }: RowProps & { children?: ReactNode }) {
  return (
    <div className={cn(styles.row, styles.withControls)}>
      <Content {...row} />
      {children}
    </div>
  );
}

interface LinkRowProps extends RowProps {
  onClick: () => void;
  /** Identifies a row whose title may change while its page is open. */
  name?: string;
  /** The user has just returned from the page of this row. */
  isCurrent?: boolean;
  /** For rows that open a part below themselves. */
  isOpen?: boolean;
  /** Whether the action cannot be undone. */
  danger?: boolean;
  disabled?: boolean;
  /** The current choice, for rows that open a list of choices. */
  value?: ReactNode;
}

/** A row that opens something or runs an action. */
export function LinkRow({ onClick, name, isCurrent, isOpen, danger, disabled, value, ...row }: LinkRowProps) {
  const handleClick = () => {
    shieldFromSecondPress();
    onClick();
  };
  return (
    <button
      type="button"
      name={name}
      aria-current={isCurrent && 'page'}
      aria-expanded={isOpen}
      disabled={disabled}
      className={cn(styles.row, styles.withControls, danger && styles.danger)}
      onClick={handleClick}
    >
      <Content {...row} tone={danger ? 'red' : row.tone} />
      <span className={styles.value}>
        <Words>{value}</Words>
        <TCIcon name="chev-r" size={17} />
      </span>
    </button>
  );
}

/** A row with a switch. */
export function SwitchRow({
  on,
  onChange,
  disabled,
  ...row
}: RowProps & { on: boolean; onChange: (on: boolean) => void; disabled?: boolean }) {
  return (
    <ToggleLine on={on} onChange={onChange} disabled={disabled} label={row.title} className={styles.row}>
      <Content {...row} />
    </ToggleLine>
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
