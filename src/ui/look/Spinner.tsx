import styles from './Spinner.module.css';

/** Turns while something is loading. */
export const Spinner = ({ size = 18, label }: { size?: number; label?: string }) => (
  <span
    className={styles.spinner}
    style={{ width: size, height: size }}
    {...(label ? { role: 'status', 'aria-label': label } : { 'aria-hidden': true })}
  />
);
