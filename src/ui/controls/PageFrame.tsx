/** The frame of settings and other pages that take the place of list and conversation. */

import { type ReactNode, type Ref, useRef } from 'react';
import { hasBackHandler } from '../../platform/browser/back-handlers';
import { cn } from '../cn';
import { useBackHandler } from '../hooks/use-back-handler';
import { useEscapeKey } from '../hooks/use-escape-key';
import { usePageFocus } from '../hooks/use-page-focus';
import { usePageMark } from '../hooks/use-page-mark';
import { ScreenHeader, type ScreenHeaderProps } from './ScreenHeader';
import styles from './PageFrame.module.css';

type HeaderProps = Pick<ScreenHeaderProps, 'title' | 'subtitle' | 'actions'>;

interface PageFrameProps extends HeaderProps {
  onBack?: () => void;
  /** Limits the width to a readable line of text, instead of two columns of cards. */
  narrow?: boolean;
  /** On a phone, the page also covers the navigation, like an open chat. */
  coversBar?: boolean;
  backPlacement?: ScreenHeaderProps['backPlacement'];
  /** The element that scrolls. */
  ref?: Ref<HTMLDivElement>;
  children: ReactNode;
}

/** A page with a header. It scrolls independently. */
export function PageFrame({ narrow, coversBar, backPlacement = 'actions', ref, children, ...header }: PageFrameProps) {
  const column = useRef<HTMLDivElement>(null);
  usePageFocus(column);
  usePageMark(coversBar && 'coveredBar');
  return (
    <div ref={ref} className={cn(styles.scroller, coversBar && styles.whole)}>
      <div ref={column} className={cn(styles.column, narrow && styles.narrow)}>
        <ScreenHeader {...header} barClassName={styles.bar} backPlacement={backPlacement} />
        <div data-focus-frame className={styles.page}>
          {children}
        </div>
      </div>
    </div>
  );
}

interface SubpageProps extends HeaderProps {
  onBack: () => void;
  /** Whether the content has its own layout, as wide as the outer page. */
  wide?: boolean;
  children: ReactNode;
}

/**
 * A page inside another one. Its header replaces the outer header, and "back" returns to the outer page. By default, it
 * holds a single card and is as wide as that.
 */
export function Subpage({ wide, children, ...header }: SubpageProps) {
  const { onBack } = header;
  const head = useRef<HTMLDivElement>(null);
  usePageFocus(head);
  usePageMark('subpage');
  usePageMark(!wide && 'narrowSubpage');
  useBackHandler(onBack, { layer: 'pane' });
  // Must run before the outer page handles the key.
  useEscapeKey(() => (hasBackHandler() ? false : onBack()), { capture: true });
  return (
    <>
      <div ref={head}>
        <ScreenHeader {...header} barClassName={styles.bar} backPlacement="actions" />
      </div>
      {children}
    </>
  );
}
