import { Btn } from '../controls/Btn';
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
    <div className={styles.failure} role="alert">
      <p>Не удалось загрузить. Проверьте подключение.</p>
      <Btn onClick={reset}>Повторить</Btn>
      {leave && (
        <Btn variant="ghost" onClick={leave}>
          Назад
        </Btn>
      )}
    </div>
  );
}
