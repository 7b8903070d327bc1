import type { BackLayer } from '../../platform/browser/back-handlers';
import { useBackHandler } from '../hooks/use-back-handler';
import { useEscapeKey } from '../hooks/use-escape-key';

/** Lets "back" and Escape close something. The returned function tells whether it is the newest open thing. */
export function useDismissKeys(onClose: () => void, options?: { layer?: BackLayer }): () => boolean {
  const isOnTop = useBackHandler(onClose, options);
  useEscapeKey(() => {
    if (!isOnTop()) return false;
    onClose();
    return true;
  });
  return isOnTop;
}
