import { useLayoutEffect } from 'react';

/**
 * Tells the styles of other parts that something is shown: `callBar` sets `data-call-bar` at the root of the page. With
 * `:has`, they could see it themselves, but Firefox knows that only since version 121.
 */
export function usePageMark(mark: string | false | undefined): void {
  useLayoutEffect(() => {
    if (!mark) return;
    const { dataset } = document.documentElement;
    dataset[mark] = '';
    return () => void delete dataset[mark];
  }, [mark]);
}
