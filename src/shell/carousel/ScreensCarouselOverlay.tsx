/*
 * Shows full-screen pictures in a modal layer and lets the user page through them by gesture,
 * arrow button, dot or key. Each of these ways ends in goTo, which keeps the current index within
 * the list. That index decides the counter, the position of the pictures and the button in the
 * footer. Closing is up to the caller: onClose is called, and the layer stays until the caller
 * stops rendering it. If the pages cannot be closed, a label takes the place of the closing
 * buttons and Escape is swallowed.
 */
import { type SyntheticEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { SCREENS_URL } from '../../config';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import type { ScreenAction } from './app-screens';
import { openExternalUrl } from '../../platform/browser/external-links';
import { Btn } from '../../ui/controls/Btn';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Layer } from '../../ui/layers/Layer';
import { useBackHandler } from '../../ui/hooks/use-back-handler';
import { useEscapeKey } from '../../ui/hooks/use-escape-key';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { usePageGestures } from '../../ui/hooks/use-page-gestures';
import styles from './ScreensCarouselOverlay.module.css';

/**
 * Part of the code itself, so showing it needs no request that could fail like the first one.
 */
const EMPTY_PICTURE = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

interface ScreensPage {
  /** The address of the picture. */
  src: string;
  /**
   * Offered only while this page is current, so each picture of a screen with several pictures
   * needs its own copy.
   */
  cta?: ScreenAction;
}

interface ScreensCarouselOverlayProps {
  pages: ScreensPage[];
  /**
   * Also called after a page's action button is used, if the pages may be closed.
   */
  onClose: () => void;
  /**
   * For the button that appears beside the skip button on the last page. Both call onClose.
   */
  completeLabel?: string;
  /** Whether the user can close the pages without doing what they ask for. */
  dismissible?: boolean;
  /** Replaces the closing buttons if the pages cannot be closed. */
  blockingLabel?: string;
}

/** Full-screen pictures that the user can page through. */
export function ScreensCarouselOverlay({
  pages,
  onClose,
  completeLabel = 'Прочитал',
  dismissible = true,
  blockingLabel = 'Требуется действие',
}: ScreensCarouselOverlayProps) {
  const dialog = useRef<HTMLDivElement>(null);
  // Nothing here resets the index when the list changes. A caller that swaps the pages must pass a
  // new key to start at the first one.
  const [current, setCurrent] = useState(0);
  // An empty list gives -1. Then goTo stays at 0, no page is found there, and the counter remains
  // empty.
  const last = pages.length - 1;
  const cta = pages[current]?.cta;

  // Callers may pass an index outside the list: with three pages, 3 becomes 2 and -1 becomes 0.
  const goTo = (index: number) => setCurrent(Math.max(0, Math.min(index, last)));
  const { offset, isDragging, handlers } = usePageGestures(dialog, (step) => goTo(current + step));
  usePageKeys({ ArrowLeft: current - 1, ArrowRight: current + 1, Home: 0, End: last }, goTo);
  useFocusInside(dialog);

  const isOnTop = useBackHandler(onClose, { enabled: dismissible });
  // True means that the key is used up here, false leaves it to others. While another layer lies
  // on top, Escape must not close the pages behind it.
  useEscapeKey(() => {
    if (!dismissible) return true; // The key must not reach the layers below either.
    if (!isOnTop()) return false;
    onClose();
    return true;
  });

  // Pages that cannot be closed stay after the link has opened, so a user who returns without
  // having followed it still finds them.
  const handleAction = ({ url }: ScreenAction) => {
    void openExternalUrl(url);
    if (dismissible) onClose();
  };

  // Each page is shifted by its distance from the current one, plus the drag. With current 1 and
  // an offset of -40, page 0 lies at -100% - 40px, page 1 at -40px and page 2 at 100% - 40px. The
  // next picture is loaded early, so that paging forward need not wait for it.
  return (
    <Layer isDark>
      <div
        ref={dialog}
        role="dialog"
        aria-modal="true"
        aria-label="Обзор приложения"
        tabIndex={-1}
        className={styles.screen}
      >
        <header className={styles.head}>
          <span className={styles.counter}>{pages.length > 0 && `${current + 1} / ${pages.length}`}</span>
          {dismissible ? (
            <>
              <Btn size="sm" variant="ghost" className={styles.skip} onClick={onClose}>
                Пропустить
              </Btn>
              {current === last && (
                <Btn size="sm" onClick={onClose}>
                  {completeLabel}
                </Btn>
              )}
            </>
          ) : (
            <span className={styles.blocking}>{blockingLabel}</span>
          )}
        </header>

        <div className={cn(styles.stage, isDragging && styles.dragging)} {...handlers}>
          {pages.map(({ src }, index) => (
            <div
              key={index}
              className={styles.page}
              style={{ transform: `translateX(calc(${(index - current) * 100}% + ${offset}px))` }}
              aria-hidden={index !== current}
            >
              <img
                src={usableMediaSrc(src, SCREENS_URL)}
                alt={`Экран ${index + 1} из ${pages.length}`}
                draggable={false}
                loading={index === current || index === current + 1 ? 'eager' : 'lazy'}
                onError={showNothing}
              />
            </div>
          ))}
          {pages.length > 1 && (
            <>
              <IconBtn
                icon="chev-l"
                size={26}
                title="Предыдущий экран"
                className={cn(styles.arrow, styles.previous)}
                disabled={current === 0}
                onClick={() => goTo(current - 1)}
              />
              <IconBtn
                icon="chev-r"
                size={26}
                title="Следующий экран"
                className={cn(styles.arrow, styles.next)}
                disabled={current === last}
                onClick={() => goTo(current + 1)}
              />
            </>
          )}
        </div>

        <footer className={styles.foot}>
          {cta && (
            <Btn className={styles.action} onClick={() => handleAction(cta)}>
              {cta.label}
            </Btn>
          )}
          <div className={styles.dots}>
            {pages.map((_, index) => (
              <button
                key={index}
                type="button"
                className={styles.dot}
                aria-label={`Экран ${index + 1}`}
                aria-current={index === current ? 'step' : undefined}
                onClick={() => goTo(index)}
              />
            ))}
          </div>
        </footer>
      </div>
    </Layer>
  );
}

/** Opens a page for each of these keys, wherever the focus is. */
function usePageKeys(pages: Record<string, number>, goTo: (index: number) => void): void {
  // Sees the pages and goTo of the latest render, although the listener is added only once. With
  // the values of the first render, ArrowRight would lead to page 1 forever.
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const page = pages[event.key];
    // Compared with undefined, because 0 is a real page: Home leads there.
    if (page === undefined) return;
    event.preventDefault();
    goTo(page);
  });
  useEffect(() => {
    // Kept in a constant, because the cleanup must pass the same function to remove it.
    const listener = (event: KeyboardEvent) => handleKeyDown(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}

/** Replaces a missing picture by an empty one, so that no broken picture is shown. */
function showNothing({ currentTarget: picture }: SyntheticEvent<HTMLImageElement>): void {
  // Without this check, a failure of the empty picture would set it again and could repeat without
  // end.
  if (picture.src !== EMPTY_PICTURE) picture.src = EMPTY_PICTURE;
}
