import { useEffect, useEffectEvent, useRef } from 'react';
import { isTopBackHandler, pushBackHandler } from '../platform/back-handlers';

/** Lets "back" close something while it is on screen; the result tells whether it is the newest such thing. */
export function useBackHandler(onBack: () => void): () => boolean {
  const back = useEffectEvent(onBack);
  const pushed = useRef<(() => void) | null>(null);

  useEffect(() => {
    const handler = () => back();
    pushed.current = handler;
    const remove = pushBackHandler(handler);
    return () => {
      remove();
      pushed.current = null;
    };
  }, []);

  return () => pushed.current !== null && isTopBackHandler(pushed.current);
}
