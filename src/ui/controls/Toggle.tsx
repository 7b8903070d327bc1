import styles from './Toggle.module.css';

export interface ToggleProps {
  on: boolean;
  onChange: (on: boolean) => void;
  disabled?: boolean;
  /** Accessible name. */
  label?: string;
}

/** One that is disabled for a moment, while it is saved, keeps the focus. */
export function Toggle({ on, onChange, disabled, label }: ToggleProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={on}
      aria-label={label}
      aria-disabled={disabled}
      className={styles.toggle}
      onClick={() => !disabled && onChange(!on)}
    />
  );
}
