import { AppLoadingScreen } from '../auth/AppLoadingScreen';
import { NoConnection } from '../auth/NoAnswerScreen';
import { usePageEnd } from '../core/page-end';

/** Covers a page whose user has left, until the next page takes its place. */
export function LeavingScreen() {
  const tryAgain = usePageEnd((state) => state.tryAgain);
  return tryAgain ? <NoConnection onRetry={tryAgain} /> : <AppLoadingScreen />;
}
