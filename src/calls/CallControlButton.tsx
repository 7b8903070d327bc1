import type { ReactNode } from 'react';
import { cn } from '../ui/cn';
import styles from './CallControls.module.css';

interface CallControlButtonProps {
  label: string;
  /** The icon. */
  children: ReactNode;
  onClick: () => void;
  /** Whether the button is highlighted. */
  active?: boolean;
  /** For a label that stays the same: whether what it names is on. */
  pressed?: boolean;
  disabled?: boolean;
  danger?: boolean;
  accept?: boolean;
  /** Whether the menu or list of the button is open. */
  expanded?: boolean;
}

/** A round button with its label below. */
export function CallControlButton(props: CallControlButtonProps) {
  const { label, children, onClick, active, pressed, disabled, danger, accept, expanded } = props;
  return (
    <button
      type="button"
      title={label}
      aria-pressed={pressed}
      aria-expanded={expanded}
      disabled={disabled}
      data-guarded={danger || accept || undefined}
      className={cn(
        styles.button,
        (active || pressed) && styles.active,
        danger && styles.danger,
        accept && styles.accept,
      )}
      onClick={onClick}
    >
      <span className={styles.glyph}>{children}</span>
      <span className={styles.label}>{label}</span>
    </button>
  );
}
