import { useStore } from 'zustand';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import { attachmentDimensions } from '../media/media-geometry';
import { showFirstVideoFrame } from '../media/media-urls';
import { LightboxImage } from './LightboxImage';
import type { LightboxItem } from './lightbox-store';
import styles from './LightboxStrip.module.css';
import { addressOf, lookOf, titleOf } from './viewed-item';
import { lieStyle, ViewedFrame } from './ViewedFrame';
import type { ViewerView } from './viewer-view';

interface LightboxStripProps {
  view: ViewerView;
  items: readonly LightboxItem[];
  idx: number;
  /**
   * Changes by one with every step. It is part of the keys, so that a neighbour keeps its element when it moves to the
   * middle.
   */
  place: number;
}

/** The shown picture. If it is not zoomed or turned, its neighbours wait on both sides. */
export function LightboxStrip({ view, items, idx, place }: LightboxStripProps) {
  const lie = useStore(view.state);
  const { stripOffset, isSettling, isMoving } = lie;
  const sides = hasStrip(items, lie) ? [-1, 0, 1] : [0];
  return (
    <div
      className={cn(styles.strip, isSettling && styles.settling, stripOffset !== 0 && styles.pulled)}
      style={{ translate: `${stripOffset}px` }}
    >
      {sides.map((side) => {
        const item = items.at((idx + side) % items.length);
        return (
          item && (
            <div key={`${place + side} ${item.url}`} className={styles.slide} style={{ translate: `${side * 100}%` }}>
              {side === 0 ? (
                <LightboxImage
                  item={item}
                  alt={titleOf(item)}
                  lie={lie}
                  style={{ ...lieStyle(lie), transition: isMoving ? 'none' : undefined }}
                />
              ) : (
                <Neighbour item={item} />
              )}
            </div>
          )
        );
      })}
    </div>
  );
}

/** Whether a swipe moves the row of pictures and not the picture itself. */
export const hasStrip = (items: readonly LightboxItem[], { zoom, rotation }: { zoom: number; rotation: number }) =>
  items.length > 1 && zoom === 1 && rotation % 360 === 0;

function Neighbour({ item }: { item: LightboxItem }) {
  const look = lookOf(item);
  if (look === 'image') return <LightboxImage item={item} alt="" />;
  if (look !== 'video') return <TCIcon name={look === 'audio' ? 'mic' : 'doc'} size={56} />;
  return (
    <ViewedFrame size={attachmentDimensions(item)} isFilm>
      <video
        src={usableMediaSrc(addressOf(item))}
        muted
        playsInline
        preload="metadata"
        onLoadedMetadata={({ currentTarget }) => showFirstVideoFrame(currentTarget)}
      />
    </ViewedFrame>
  );
}
