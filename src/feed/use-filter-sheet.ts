import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** From this width the sheet fits beside the posts. */
const BESIDE_POSTS = '(min-width: 1240px)';

/**
 * In a narrow window the sheet stands above the posts. Opening it scrolls up to it, and closing it returns to the same
 * post. The return is skipped when `shown` has changed, because the list is then a different one.
 */
export function useFilterSheet(scroller: RefObject<HTMLElement | null>, shown: string) {
  const [isOpen, setIsOpen] = useState(false);
  const way = useRef<{ from: number; shown: string } | null>(null);

  const open = () => {
    const from = scroller.current?.scrollTop ?? 0;
    if (!isOpen && from > 0 && !matchMedia(BESIDE_POSTS).matches) way.current = { from, shown };
    setIsOpen(true);
  };
  const close = () => {
    // If the user has scrolled on, the list stays there.
    const hasLeft = (scroller.current?.scrollTop ?? 0) > (scroller.current?.clientHeight ?? 0) / 2;
    if (hasLeft || way.current?.shown !== shown) way.current = null;
    setIsOpen(false);
  };

  useLayoutEffect(() => {
    if (way.current) scroller.current?.scrollTo({ top: isOpen ? 0 : way.current.from });
    if (!isOpen) way.current = null;
  }, [scroller, isOpen]);

  return { isOpen, open, close };
}
