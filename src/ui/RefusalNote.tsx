import styles from './RefusalNote.module.css';

/** Tells what did not work, and the reason if it is known. */
export function RefusalNote({ refusal }: { refusal: { message: string; reason?: string } | null }) {
  if (!refusal) return null;
  return (
    <div role="alert" className={styles.note}>
      <p>{refusal.message}</p>
      {refusal.reason && <p className={styles.reason}>{refusal.reason}</p>}
    </div>
  );
}
