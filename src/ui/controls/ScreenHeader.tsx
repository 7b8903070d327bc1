/*
 * Lays out a bar with a title block between two side boxes, and puts the children under it. The
 * back button is built once from `onBack`, and `backPlacement` decides which side box gets it. A
 * side box with nothing to show is left out. With `onTitleClick`, the title block also takes the
 * props of `pressable`, which let a plain div work as a button.
 */
import type { KeyboardEvent, ReactNode } from 'react';
import { cn } from '../cn';
import { IconBtn } from './IconBtn';
import type { IconName } from '../look/TCIcon';
import { shielded } from '../second-press';
import styles from './ScreenHeader.module.css';

export interface ScreenHeaderProps {
  title: ReactNode;
  /** Badges beside the title. */
  titleAccessory?: ReactNode;
  subtitle?: ReactNode;
  leading?: ReactNode;
  actions?: ReactNode;
  /** Shown below the bar, for example search fields and tabs. */
  children?: ReactNode;
  onBack?: () => void;
  /**
   * With 'close', the button is also named as cancelling instead of going back.
   */
  backIcon?: IconName;
  backPlacement?: 'leading' | 'actions';
  onTitleClick?: () => void;
  barClassName?: string;
  /** Whether raised parts of the content may scroll over the header. */
  allowContentOverlay?: boolean;
}

/** The header of a panel or screen. It stays at the top while the content scrolls. */
export function ScreenHeader({
  title,
  titleAccessory,
  subtitle,
  leading,
  actions,
  children,
  onBack,
  backIcon = 'back',
  backPlacement = 'leading',
  onTitleClick,
  barClassName,
  allowContentOverlay = true,
}: ScreenHeaderProps) {
  // Stays undefined without `onBack`, so no side box opens just for it.
  const backButton = onBack && (
    <IconBtn icon={backIcon} title={backIcon === 'close' ? 'Отмена' : 'Назад'} onClick={shielded(onBack)} />
  );
  // At most one of these two is the button. With 'leading', `end` is false, and React draws
  // nothing for it.
  const start = backPlacement === 'leading' && backButton;
  const end = backPlacement === 'actions' && backButton;

  return (
    <header className={styles.header} data-screen-header data-content-overlay={allowContentOverlay}>
      <div className={cn(styles.bar, barClassName)}>
        {(start || leading) && (
          <div className={styles.side}>
            {start}
            {leading}
          </div>
        )}
        <div className={styles.identity} {...(onTitleClick && pressable(onTitleClick))}>
          <div className={styles.titleLine}>
            <h2 className={styles.title}>{title}</h2>
            {titleAccessory}
          </div>
          {subtitle !== undefined && subtitle !== null && <div className={styles.subtitle}>{subtitle}</div>}
        </div>
        {(actions || end) && (
          <div className={styles.side}>
            {actions}
            {end}
          </div>
        )}
      </div>
      {children}
    </header>
  );
}

/**
 * A div does not react to keys by itself, so the role, the tab stop and the key handler must come
 * together with the click.
 */
function pressable(onPress: () => void) {
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Otherwise Space would also scroll the page.
    event.preventDefault();
    onPress();
  };
  return { role: 'button', tabIndex: 0, onClick: onPress, onKeyDown: handleKeyDown };
}
