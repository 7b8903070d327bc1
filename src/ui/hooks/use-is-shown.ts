import { type RefObject, useEffect, useRef } from 'react';

/** Tells whether the component is still on screen, for work that may end after the user has left it. */
export function useIsShown(): Readonly<RefObject<boolean>> {
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return isShown;
}
