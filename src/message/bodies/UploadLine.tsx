import styles from './FileRow.module.css';

/** How far an upload is (percent), along the lower edge of its row. */
export const UploadLine = ({ progress }: { progress: number }) => (
  <span className={styles.uploadLine} aria-hidden="true">
    <span style={{ width: `${Math.max(0, Math.min(100, progress))}%` }} />
  </span>
);
