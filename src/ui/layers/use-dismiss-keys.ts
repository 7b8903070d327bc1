import type { BackLayer } from '../../platform/back-handlers';
import { useBackHandler } from '../hooks/use-back-handler';
import { useEscapeKey } from '../hooks/use-escape-key';

/** Lets "back" and Escape close something while it is the newest thing open; the result tells whether it is. */
export function useDismissKeys(onClose: () => void, options?: { layer?: BackLayer }): () => boolean {
  const isOnTop = useBackHandler(onClose, options);
  useEscapeKey(() => {
    if (!isOnTop()) return false;
    onClose();
    return true;
  });
  return isOnTop;
}
