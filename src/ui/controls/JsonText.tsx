import styles from './JsonText.module.css';

/** A record for people to read and copy. What is too long scrolls, also by keys. */
export const JsonText = ({ children }: { children: string }) => (
  // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys have to reach what scrolls
  <pre tabIndex={0} className={styles.json} data-selectable-text>
    {children}
  </pre>
);
