/*
 * Draws the shown item according to its look and attaches the gesture handling to the area around
 * it. Pictures go to the strip, films and recordings to their players, and other files to a card
 * with a download button. The stage hands its element to `view` and reads the zoom and movement
 * back from the store in `view` for its styles. Gestures get `view`, `turn` and `close` to act on.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { cn } from '../../ui/cn';
import { Btn } from '../../ui/controls/Btn';
import { IconTile } from '../../ui/look/IconTile';
import { useStableCallbacks } from '../../ui/hooks/use-stable-callbacks';
import { FileNameEllipsis } from '../media/FileNameEllipsis';
import { mediaSizeLabel } from '../media/media-labels';
import type { Download } from '../media/use-download';
import { LightboxAudio } from './LightboxAudio';
import type { LightboxItem } from './lightbox-store';
import styles from './LightboxStage.module.css';
import { hasStrip, LightboxStrip } from './LightboxStrip';
import { LightboxVideo } from './LightboxVideo';
import { isZoomable, lookOf, titleOf } from './viewed-item';
import { lieStyle } from './ViewedFrame';
import { followGestures, type Turn } from './viewer-gestures';
import type { ViewerView } from './viewer-view';

interface LightboxStageProps {
  view: ViewerView;
  items: readonly LightboxItem[];
  idx: number;
  /**
   * Part of the keys of films and recordings, so the same file gets a fresh player when a later
   * step shows it again.
   */
  place: number;
  isFullScreen: boolean;
  download: Download;
  turn: (direction: Turn) => void;
  close: () => void;
}

/** The area that shows the item and handles gestures. */
export function LightboxStage({ view, items, idx, download, turn, close, ...rest }: LightboxStageProps) {
  const stage = useRef<HTMLDivElement>(null);
  const item = items[idx];
  // Selects a boolean, so going from 1 to 1.5 renders the stage again, but going on from 1.5 to 2
  // does not.
  const isZoomed = useStore(view.state, ({ zoom }) => zoom > 1);
  const isMoving = useStore(view.state, (lie) => lie.isMoving);
  // The viewer makes a new `turn` with each render. As a direct dependency of the effect below, it
  // would detach and attach the gesture handling every time, even in the middle of a gesture.
  const target = useStableCallbacks({ turn, close });
  const canZoom = item !== undefined && isZoomable(item);
  const isPicture = item !== undefined && lookOf(item) === 'image';

  useEffect(() => {
    const element = stage.current;
    if (!element) return;
    return followGestures(element, {
      ...target,
      view,
      isZoomable: () => canZoom,
      // Reads the state when asked and not at render, so a zoom that has just begun counts. With
      // three pictures, zoom 1 and rotation 360 give true, and zoom 2 gives false.
      hasStrip: () => isPicture && hasStrip(items, view.state.getState()),
    });
  }, [target, view, canZoom, isPicture, items]);

  useEffect(() => {
    const element = stage.current;
    if (!element) return;
    // The stage can change its size while a picture is zoomed, so the position is checked again.
    // The observer also reports once after `observe`, but later than this effect, when `setStage`
    // has already run.
    const observer = new ResizeObserver(() => view.keepInside());
    observer.observe(element);
    view.setStage(element);
    return () => {
      observer.disconnect();
      // The view belongs to the viewer and can outlive this element, so it must not keep a
      // reference to it.
      view.setStage(null);
    };
  }, [view]);

  return (
    <div ref={stage} className={cn(styles.stage, canZoom && isZoomed && styles.zoomed, isMoving && styles.moving)}>
      {item && <Viewed {...rest} view={view} items={items} idx={idx} item={item} download={download} />}
    </div>
  );
}

type ViewedProps = Omit<LightboxStageProps, 'turn' | 'close'> & { item: LightboxItem };

function Viewed({ view, items, idx, place, item, isFullScreen, download }: ViewedProps) {
  switch (lookOf(item)) {
    case 'image':
      // Has no key by `place`, unlike the players below. The strip stays mounted from picture to
      // picture, and its own keys let a neighbour keep its element.
      return <LightboxStrip view={view} items={items} idx={idx} place={place} />;
    case 'video':
      return (
        <Film
          key={`${place} ${item.url}`}
          view={view}
          item={item}
          isFullScreen={isFullScreen}
          hasNeighbours={items.length > 1}
        />
      );
    case 'audio':
      return (
        <FileCard icon="mic" item={item}>
          <LightboxAudio key={`${place} ${item.url}`} item={item} />
        </FileCard>
      );
    case 'file':
      return (
        <FileCard icon="doc" item={item}>
          <Btn icon="download" disabled={download.isDownloading} onClick={() => void download.download()}>
            {download.isDownloading ? 'Скачивание...' : 'Скачать'}
          </Btn>
        </FileCard>
      );
  }
}

function Film({
  view,
  ...props
}: Omit<ViewedProps, 'items' | 'idx' | 'place' | 'download'> & { hasNeighbours: boolean }) {
  // Takes the whole state, so a film renders with every change of it. Being a component of its
  // own, it spares the stage and the file cards these renders.
  const lie = useStore(view.state);
  // During a movement the transition is off, so the film follows without lag. Otherwise undefined
  // leaves it to the stylesheet.
  return (
    <LightboxVideo {...props} lie={lie} style={{ ...lieStyle(lie), transition: lie.isMoving ? 'none' : undefined }} />
  );
}

function FileCard({ icon, item, children }: { icon: 'mic' | 'doc'; item: LightboxItem; children: ReactNode }) {
  // An empty label leaves out the line with the size.
  const size = mediaSizeLabel(item.size);
  return (
    <div className={styles.card}>
      <IconTile icon={icon} large />
      <b>
        <FileNameEllipsis name={titleOf(item)} />
      </b>
      {size && <span className={styles.size}>{size}</span>}
      {children}
    </div>
  );
}
