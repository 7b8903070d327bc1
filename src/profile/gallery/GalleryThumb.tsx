/*
 * Shows one photo or video of a chat as a button with the day it was sent. Anything that is not a
 * photo is drawn as a muted video with a film mark. The cell keeps no state: a press hands the
 * whole item back through onOpen.
 */
import { usableMediaSrc } from '../../core/cache/media-addresses';
import { showFirstVideoFrame } from '../../message/media/media-urls';
import { TCIcon } from '../../ui/look/TCIcon';
import { named } from '../../ui/controls/named';
import styles from './ChatMediaGallery.module.css';
import { galleryDay } from './gallery-labels';
import type { ChatMediaItem } from './media-gallery-api';

interface GalleryThumbProps {
  item: ChatMediaItem;
  onOpen: (item: ChatMediaItem) => void;
}

/** A photo, or one of the first frames of a video. */
export function GalleryThumb({ item, onOpen }: GalleryThumbProps) {
  const address = usableMediaSrc(item.url);
  const day = galleryDay(item.createdAt);
  const isPhoto = item.kind === 'photo';
  // The photo has an empty alt, so the button's name has to tell what it is. Missing parts drop
  // out: without a name the day stands alone, and with neither the empty text gives way to the
  // word for the kind.
  const label = [item.name, day].filter(Boolean).join(', ') || (isPhoto ? 'Фото' : 'Видео');
  return (
    <button type="button" {...named(label)} className={styles.cell} onClick={() => onOpen(item)}>
      {isPhoto ? (
        <img src={address} alt="" loading="lazy" decoding="async" draggable={false} />
      ) : (
        <>
          <video
            src={`${address}#t=0.1`}
            muted
            playsInline
            preload="metadata"
            tabIndex={-1}
            onLoadedMetadata={({ currentTarget }) => showFirstVideoFrame(currentTarget)}
          />
          <span className={styles.film}>
            <TCIcon name="video" size={14} />
          </span>
        </>
      )}
      {day && <span className={styles.day}>{day}</span>}
    </button>
  );
}
