import type { Refusal } from './refusals';
import styles from './RefusalNote.module.css';

/** Tells what did not work. It is always there, so that a screen reader notices when it fills. */
export function RefusalNote({ refusal }: { refusal: Refusal | null }) {
  return (
    <div role="alert" className={styles.note}>
      {refusal && <p>{refusal.message}</p>}
      {refusal?.reason && <p className={styles.reason}>{refusal.reason}</p>}
    </div>
  );
}
