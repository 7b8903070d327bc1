import { Btn } from '../controls/Btn';
import { Notice } from '../controls/Notice';

/** The props of a view that shows a failure. */
export interface FailureProps {
  error: unknown;
  /** Tries again. */
  reset: () => void;
}

type LoadFailureProps = FailureProps & {
  /** The handlers that the failed part would have had. */
  onBack?: () => void;
  onClose?: () => void;
};

/** Replaces a part of the app that did not load. */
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
