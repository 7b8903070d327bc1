/*
 * Shows one item of `useLightboxStore` at a time in a modal dialog, and connects it to keys,
 * gestures, download and full screen. `Lightbox` picks the item at the store's index, and `Viewer`
 * draws it. `Viewer` owns one `view` object with the zoom and rotation and shares it with the
 * stage, the bar and the key handling, so all of them act on the same state. A step goes through
 * `turn`, which resets `view` before it moves the index in the store. In full screen, the bar, the
 * caption and the counter are left out.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { useChatStore } from '../../core/stores/chat-store';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { useCover } from '../../ui/layers/covers';
import { Layer } from '../../ui/layers/Layer';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { useOutsidePress } from '../../ui/layers/use-outside-press';
import { useWaysOut } from '../../ui/layers/use-ways-out';
import { isRoundAttachment } from '../media/attachment-kinds';
import { useDownload } from '../media/use-download';
import { FullScreenExit } from './FullScreenExit';
import styles from './Lightbox.module.css';
import { LightboxBar } from './LightboxBar';
import { LightboxCaption } from './LightboxCaption';
import { type LightboxContext, type LightboxItem, useLightboxStore } from './lightbox-store';
import { LightboxStage } from './LightboxStage';
import { useFullScreen } from './use-full-screen';
import { useViewerKeys } from './use-viewer-keys';
import { addressOf, detailsOf, isZoomable, titleOf } from './viewed-item';
import { findViewedMessage } from './viewer-actions';
import type { Turn } from './viewer-gestures';
import { createViewerView } from './viewer-view';

/** The media viewer. It fills the window and shows the items in `useLightboxStore`. */
export function Lightbox({ onClose }: { onClose: () => void }) {
  // Undefined when the list is empty or the index is past its end. Then nothing is rendered.
  const item = useLightboxStore(({ items, idx }) => items[idx]);
  return item && <Viewer item={item} close={onClose} />;
}

function Viewer({ item, close }: { item: LightboxItem; close: () => void }) {
  const { items, idx, context, next, prev } = useLightboxStore();
  const box = useRef<HTMLDivElement>(null);
  // The function is passed and not called, so one view is made on mount and keeps its identity.
  // Effects that depend on `view` do not restart with each render.
  const [view] = useState(createViewerView);
  // Counts steps without bounds and may become negative. With two items, the left and the right
  // neighbour are the same item, and `place - 1` and `place + 1` keep their keys apart.
  const [place, setPlace] = useState(0);
  const { isFullScreen, toggleFullScreen } = useFullScreen();
  // Held here and not in the bar or the stage, so the menu and the file card share one download
  // state, and it outlives a step to another item.
  const download = useItemDownload(item);
  const details = useDetails(item, context);
  const hasNeighbours = items.length > 1;

  const turn = (direction: Turn) => {
    // A single film would load again.
    if (!hasNeighbours) return;
    view.reset();
    setPlace(place + direction);
    if (direction === 1) next();
    else prev();
  };

  const isOnTop = useDismissKeys(close);
  useCover(null, close, { isWhole: true });
  useWaysOut(close);
  useViewerKeys({ view, isOnTop, isZoomable: isZoomable(item), turn });
  const outside = useOutsidePress(close);
  useFocusInside(box);
  // Runs before the browser paints. It also covers changes that bypass `turn`: when an item is
  // removed and the next one takes its index, only `item.url` differs.
  useLayoutEffect(() => view.reset(), [view, idx, item.url]);

  return (
    <Layer isDark>
      <div
        ref={box}
        role="dialog"
        aria-modal="true"
        aria-label={titleOf(item)}
        tabIndex={-1}
        className={cn(styles.viewer, isFullScreen && styles.fullScreen, hasNeighbours && styles.several)}
        {...outside}
      >
        <LightboxStage
          view={view}
          items={items}
          idx={idx}
          place={place}
          isFullScreen={isFullScreen}
          download={download}
          turn={turn}
          close={close}
        />
        {isFullScreen ? (
          <FullScreenExit onPress={toggleFullScreen} />
        ) : (
          <>
            <LightboxBar
              item={item}
              details={details}
              view={view}
              download={download}
              toggleFullScreen={toggleFullScreen}
              onClose={close}
            />
            {details.caption && <LightboxCaption key={`${place} ${item.url}`} caption={details.caption} />}
            {hasNeighbours && (
              <div aria-live="polite" aria-atomic="true" className={styles.count}>
                {`${idx + 1} / ${items.length}`}
              </div>
            )}
          </>
        )}
        {hasNeighbours && (
          <>
            <IconBtn icon="chev-l" title="Предыдущее" size={24} className={styles.previous} onClick={() => turn(-1)} />
            <IconBtn icon="chev-r" title="Следующее" size={24} className={styles.next} onClick={() => turn(1)} />
          </>
        )}
      </div>
    </Layer>
  );
}

/** The author may correct the caption while the viewer is open. */
function useDetails(item: LightboxItem, context: LightboxContext | null): LightboxContext {
  const details = detailsOf(item, context);
  // A loaded message wins even when its caption is empty, so a caption that was removed meanwhile
  // disappears here too. Without one, the result of `detailsOf` stays as it is.
  const message = useChatStore(() => findViewedMessage(context?.messageId)?.message);
  return message ? { ...details, caption: message.caption } : details;
}

/** Saves the shown item. Only one download runs at a time, even when the user goes on to another item. */
function useItemDownload(item: LightboxItem) {
  // Fixed on mount, so the made-up name stays the same across renders and repeated saves.
  const [openedAt] = useState(() => Date.now());
  // `||` also replaces an empty name: a round item opened at 1700000000000 is saved as
  // `round-1700000000000.mp4`. Other nameless items pass undefined.
  const name = item.name || (isRoundAttachment(item) ? `round-${openedAt}.mp4` : undefined);
  return useDownload({ ...item, url: addressOf(item), name });
}
