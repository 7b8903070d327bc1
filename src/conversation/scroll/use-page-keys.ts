import { useEffect } from 'react';
import { hasBackHandler } from '../../platform/browser/back-handlers';
import type { ListScroller } from '../view/list-scroller';

/**
 * Page Up and Page Down scroll the messages, even while the user is writing. Focused elements that can scroll keep the
 * keys for themselves.
 */
export function usePageKeys({ turnPage }: ListScroller): void {
  useEffect(() => {
    const handleKeyDown = (event: KeyboardEvent) => {
      const direction = DIRECTIONS[event.key];
      const isUsed = event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey || event.shiftKey;
      if (!direction || isUsed || hasBackHandler() || canScrollItself(event.target)) return;
      event.preventDefault();
      turnPage(direction);
    };
    window.addEventListener('keydown', handleKeyDown);
    return () => window.removeEventListener('keydown', handleKeyDown);
  }, [turnPage]);
}

const DIRECTIONS: Partial<Record<string, -1 | 1>> = { PageUp: -1, PageDown: 1 };

/** Whether the keys already have a use here: in a long text in the composer, in the chat list or on a slider. */
function canScrollItself(target: EventTarget | null): boolean {
  let element = target instanceof Element ? target : null;
  if (element?.matches('select, [type=range], [role=slider]')) return true;
  while (element && !element.querySelector(':scope > [role=log]')) {
    const isTooHigh = element.scrollHeight > element.clientHeight + 1;
    if (isTooHigh && /auto|scroll/.test(getComputedStyle(element).overflowY)) return true;
    element = element.parentElement;
  }
  return false;
}
