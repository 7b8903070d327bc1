import { type ReactNode, type Ref, useRef } from 'react';
import { cn } from '../cn';
import { usePageFocus } from '../hooks/use-page-focus';
import { usePageMark } from '../hooks/use-page-mark';
import { ScreenHeader, type ScreenHeaderProps } from './ScreenHeader';
import styles from './PageFrame.module.css';

interface PageFrameProps extends Pick<ScreenHeaderProps, 'title' | 'subtitle' | 'actions'> {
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

/** The frame of settings and other pages that take the place of list and conversation. It scrolls independently. */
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
