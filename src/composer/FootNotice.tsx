import { type ReactNode, useRef } from 'react';
import { useFocusOnOpening } from './use-composer-focus';

/**
 * What stands at the foot of a chat where nothing can be written yet. As in every other chat, the keyboard begins here:
 * the newest message is one step back.
 */
export function FootNotice({ className, children }: { className?: string; children: ReactNode }) {
  const notice = useRef<HTMLElement>(null);
  useFocusOnOpening(() => notice.current?.focus({ preventScroll: true }));
  return (
    <footer ref={notice} tabIndex={-1} className={className}>
      {children}
    </footer>
  );
}
