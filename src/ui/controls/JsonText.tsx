import styles from './JsonText.module.css';

/** Shows a record for reading and copying. Long records scroll, also with the keyboard. */
export const JsonText = ({ children }: { children: string }) => (
  // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard must be able to scroll this
  <pre tabIndex={0} className={styles.json} data-selectable-text>
    {children}
  </pre>
);
