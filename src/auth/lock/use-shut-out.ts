import { type RefObject, useLayoutEffect } from 'react';

/** Marks the parts that stay usable above the lock: the emergency alert, service notices and the update screen. */
const ABOVE = '[data-above-lock]';

/** Blocks all elements beside this one, including later ones, for pointer, keyboard and screen readers. */
export function useShutOut(element: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const open = element.current;
    if (!open) return;
    const shut = new Set<HTMLElement>();

    const shutOthers = (parent: Element) => {
      for (const child of parent.children) {
        if (child === open || child.matches(ABOVE) || !(child instanceof HTMLElement)) continue;
        const isWay = child.contains(open) || child.querySelector(ABOVE) !== null;
        if (isWay && shut.delete(child)) child.inert = false;
        if (isWay) shutOthers(child);
        else if (!child.inert) {
          child.inert = true;
          shut.add(child);
        }
      }
    };
    /** The app's shortcuts listen on the window, so they would work wherever the focus is. */
    const keepKeys = (event: KeyboardEvent) => {
      const isAbove = event.target instanceof Element && event.target.closest(ABOVE);
      if (!isAbove) event.stopPropagation();
    };

    shutOthers(document.body);
    const watch = new MutationObserver(() => {
      shutOthers(document.body);
      // A dialog that has just opened below took the focus.
      if (document.activeElement?.closest('[inert]')) open.focus();
    });
    watch.observe(document.body, { childList: true, subtree: true });
    document.addEventListener('keydown', keepKeys, true);
    return () => {
      watch.disconnect();
      document.removeEventListener('keydown', keepKeys, true);
      for (const child of shut) child.inert = false;
    };
  }, [element]);
}
