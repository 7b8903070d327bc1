import { useCallback, useEffect, useRef } from 'react';

/** Tells whether the component has left the screen. A dialog asks before it does what its user may have given up. */
export function useIsGone(): () => boolean {
  const isGone = useRef(false);
  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);
  return useCallback(() => isGone.current, []);
}
