import { useEffect, useEffectEvent, useRef } from 'react';
import { nextReturn } from './on-return';

/**
 * For what the browser loads by itself, such as pictures. After a failure, tries again when the user or the network is
 * back, or at once if that has happened since the load began.
 */
export function useNextAttempt(hasFailed: boolean, tryAgain: () => void, next = nextReturn): void {
  const isBack = useRef<Promise<void>>(undefined);
  const handleReturn = useEffectEvent(tryAgain);
  useEffect(() => {
    if (!hasFailed) {
      isBack.current = next();
      return undefined;
    }
    let isWanted = true;
    void isBack.current?.then(() => isWanted && handleReturn());
    return () => {
      isWanted = false;
    };
  }, [hasFailed, next]);
}
