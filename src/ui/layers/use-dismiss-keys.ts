import { useBackHandler } from '../hooks/use-back-handler';
import { useEscapeKey } from '../hooks/use-escape-key';

/** Lets "back" and Escape close something while it is the newest thing open; the result tells whether it is. */
export function useDismissKeys(onClose: () => void): () => boolean {
  const isOnTop = useBackHandler(onClose);
  useEscapeKey(() => {
    if (!isOnTop()) return false;
    onClose();
    return true;
  });
  return isOnTop;
}
