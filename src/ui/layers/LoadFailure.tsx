import { Btn } from '../controls/Btn';
import { Notice } from '../controls/Notice';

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
    <Notice state="failed" icon="warn" title="Не удалось загрузить" note="Проверьте подключение" onRetry={reset}>
      {leave && (
        <Btn size="sm" variant="ghost" onClick={leave}>
          Назад
        </Btn>
      )}
    </Notice>
  );
}
