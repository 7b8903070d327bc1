import { useEffect, useEffectEvent, useRef } from 'react';
import { type BackLayer, isTopBackHandler, pushBackHandler } from '../../platform/back-handlers';

/** Lets "back" close something while it is on screen; the result tells whether it is the newest such thing. */
export function useBackHandler(
  onBack: () => void,
  { layer, enabled = true }: { layer?: BackLayer; enabled?: boolean } = {},
): () => boolean {
  const back = useEffectEvent(onBack);
  const pushed = useRef<(() => void) | null>(null);

  useEffect(() => {
    if (!enabled) return;
    const handler = () => back();
    pushed.current = handler;
    const remove = pushBackHandler(handler, { layer });
    return () => {
      remove();
      pushed.current = null;
    };
  }, [layer, enabled]);

  return () => pushed.current !== null && isTopBackHandler(pushed.current);
}
