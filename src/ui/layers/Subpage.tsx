import { type ReactNode, useRef } from 'react';
import { hasBackHandler } from '../../platform/browser/back-handlers';
import styles from '../controls/PageFrame.module.css';
import { ScreenHeader, type ScreenHeaderProps } from '../controls/ScreenHeader';
import { useBackHandler } from '../hooks/use-back-handler';
import { useEscapeKey } from '../hooks/use-escape-key';
import { usePageFocus } from '../hooks/use-page-focus';
import { usePageMark } from '../hooks/use-page-mark';
import { leavePage } from './uncover-panes';

interface SubpageProps extends Pick<ScreenHeaderProps, 'title' | 'subtitle' | 'actions'> {
  onBack: () => void;
  /** Whether the content has its own layout, as wide as the outer page. */
  wide?: boolean;
  children: ReactNode;
}

/**
 * A page inside another one. Its header replaces the outer header, and "back" returns to the outer page. By default, it
 * holds a single card and is as wide as that.
 */
export function Subpage({ wide, onBack, children, ...header }: SubpageProps) {
  const leave = () => void leavePage(onBack);
  const head = useRef<HTMLDivElement>(null);
  usePageFocus(head);
  usePageMark('subpage');
  usePageMark(!wide && 'narrowSubpage');
  useBackHandler(leave, { layer: 'pane' });
  // Must run before the outer page handles the key.
  useEscapeKey(() => (hasBackHandler() ? false : leave()), { capture: true });
  return (
    <>
      <div ref={head}>
        <ScreenHeader {...header} onBack={leave} barClassName={styles.bar} backPlacement="actions" />
      </div>
      {children}
    </>
  );
}
