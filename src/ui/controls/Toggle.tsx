import type { ReactNode } from 'react';
import styles from './Toggle.module.css';

export interface ToggleProps {
  /** For a text elsewhere in the row, which works the switch as its `label`. */
  id?: string;
  on: boolean;
  onChange: (on: boolean) => void;
  disabled?: boolean;
  /** Accessible name. */
  label?: string;
}

/** Uses `aria-disabled`, because a disabled button would lose the focus while the change is being saved. */
export function Toggle({ id, on, onChange, disabled, label }: ToggleProps) {
  return (
    <button
      type="button"
      id={id}
      role="switch"
      aria-checked={on}
      aria-label={label}
      aria-disabled={disabled}
      className={styles.toggle}
      onClick={() => !disabled && onChange(!on)}
    />
  );
}

/** A line with a switch at its end. A press on the text works too. */
export const ToggleLine = ({
  className,
  children,
  ...toggle
}: ToggleProps & { className?: string; children: ReactNode }) => (
  // oxlint-disable-next-line jsx-a11y/label-has-associated-control -- the switch inside is the control
  <label className={className}>
    {children}
    <Toggle {...toggle} />
  </label>
);
