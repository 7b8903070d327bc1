import { type ReactNode, useRef } from 'react';
import { useFocusOnOpening } from './use-composer-focus';

/**
 * Replaces the composer in chats where the user cannot write. The focus starts here, as in every chat, so that the
 * newest message is one step away.
 */
export function FootNotice({ className, children }: { className?: string; children: ReactNode }) {
  const notice = useRef<HTMLElement>(null);
  useFocusOnOpening(notice);
  return (
    <footer ref={notice} tabIndex={-1} className={className}>
      {children}
    </footer>
  );
}
