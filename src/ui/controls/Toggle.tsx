import styles from './Toggle.module.css';

interface ToggleProps {
  on: boolean;
  onChange: (on: boolean) => void;
  disabled?: boolean;
  /** Accessible name. */
  label?: string;
}

/** Uses `aria-disabled`, because a disabled button would lose the focus while the change is being saved. */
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
