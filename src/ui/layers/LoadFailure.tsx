import { Btn } from '../controls/Btn';
import { Notice } from '../controls/Notice';
import styles from './Late.module.css';

/** What a view of a failure gets. */
export interface FailureProps {
  error: unknown;
  /** Makes another attempt at what failed. */
  reset: () => void;
}

type LoadFailureProps = FailureProps & {
  /** The way out of what failed, as it would have had it. */
  onBack?: () => void;
  onClose?: () => void;
};

/** Stands in for a part of the app that did not load. */
export function LoadFailure({ reset, onBack, onClose }: LoadFailureProps) {
  const leave = onBack ?? onClose;
  return (
    <div className={styles.failure}>
      <Notice state="failed" icon="warn" title="Не удалось загрузить" onRetry={reset} />
      {leave && (
        <Btn size="sm" variant="ghost" onClick={leave}>
          Назад
        </Btn>
      )}
    </div>
  );
}
