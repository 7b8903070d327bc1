import styles from './FileNameEllipsis.module.css';

/** A file name on one line. A long name is cut in the middle, so that its end with the file type stays visible. */
export function FileNameEllipsis({ name = '' }: { name?: string }) {
  const shown = name || 'Файл';
  const end = nameSplit(shown);
  return (
    <span className={styles.name} title={shown}>
      <span className={styles.start}>{shown.slice(0, end)}</span>
      <span className={styles.end}>{shown.slice(end)}</span>
    </span>
  );
}

/** Where the end of a name begins that is always shown. */
export function nameSplit(name: string): number {
  const dot = name.lastIndexOf('.');
  if (dot < 1) return Math.ceil(0.7 * name.length);
  return name.length > 24 ? Math.max(1, dot - 6) : dot;
}
