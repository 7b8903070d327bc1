import { Notice } from '../controls/Notice';
import type { FailureProps } from './LoadFailure';

/** Stands in for a screen that failed, while everything around it goes on. */
export const ScreenError = ({ reset }: FailureProps) => (
  <Notice state="failed" icon="warn" title="Не удалось показать раздел" note="Данные на месте" onRetry={reset} />
);
