import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** From here on there is room for it beside the posts. */
const BESIDE_POSTS = '(min-width: 1240px)';

/**
 * The sheet stands above the posts of a narrow window. Who opens it far down is led up to it, and back to the same post
 * when it closes, while the list is still the one that `shown` names.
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
    // Who has scrolled on since then stays there.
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
