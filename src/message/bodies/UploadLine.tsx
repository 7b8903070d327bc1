import styles from './FileRow.module.css';

/** The progress of an upload in percent, as a line at the lower edge of its row. */
export const UploadLine = ({ progress }: { progress: number }) => (
  <span className={styles.uploadLine} aria-hidden="true">
    <span style={{ width: `${Math.max(0, Math.min(100, progress))}%` }} />
  </span>
);
