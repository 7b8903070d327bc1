/*
 * Draws a grid that starts with a camera tile and goes on with the device files that the caller
 * holds. The selection lives with the caller too: a press only reports an id, and the new
 * `selectedIds` come back as props and renumber the tiles. Without items, a second tile and a hint
 * invite the user to pick files. An empty element after the grid carries the `end` ref of the hook
 * that decides how many items are rendered.
 */
import { cn } from '../../ui/cn';
import { useGrowingList } from '../../ui/hooks/use-growing-list';
import { TCIcon } from '../../ui/look/TCIcon';
import { LocalMedia } from './LocalMedia';
import type { GalleryItem } from './use-gallery';
import styles from './AttachmentGallery.module.css';

const STEP = 36;

interface AttachmentGalleryProps {
  items: readonly GalleryItem[];
  selectedIds: readonly string[];
  isSuspended: boolean;
  onToggle: (id: string) => void;
  onCamera: () => void;
  onPick: () => void;
}

/** Pictures and videos to choose from. The end of a large folder is rendered only when the user scrolls near it. */
export function AttachmentGallery(props: AttachmentGalleryProps) {
  const { items, selectedIds, isSuspended, onToggle, onCamera, onPick } = props;
  const { shown, end } = useGrowingList(items, STEP, isSuspended);

  return (
    <>
      <div className={styles.grid}>
        <button
          type="button"
          className={cn(styles.tile, styles.offer)}
          aria-label="Камера: сделать фото"
          onClick={onCamera}
        >
          <TCIcon name="camera" size={24} />
          Камера
        </button>
        {items.length === 0 && (
          <button type="button" className={cn(styles.tile, styles.offer, styles.pick)} onClick={onPick}>
            <TCIcon name="image" size={24} />
            Выбрать фото и видео
          </button>
        )}
        {shown.map((item) => (
          <Tile key={item.id} item={item} place={selectedIds.indexOf(item.id) + 1} onToggle={onToggle} />
        ))}
      </div>
      {items.length === 0 && (
        <p className={styles.hint}>
          Выберите фото и видео на устройстве. Здесь можно проверить подборку перед отправкой.
        </p>
      )}
      <div ref={end} className={styles.end} />
    </>
  );
}

interface TileProps {
  item: GalleryItem;
  /** The position among the chosen files, beginning with 1. 0 when the file is not chosen. */
  place: number;
  onToggle: (id: string) => void;
}

/**
 * The place serves both as state and as label. With `selectedIds` of ['b', 'a'], tile a gets 2,
 * and a tile c gets -1 + 1 = 0. That 0 must become null, because React would print it as a digit.
 */
function Tile({ item: { id, picked, url }, place, onToggle }: TileProps) {
  return (
    <button
      type="button"
      className={styles.tile}
      aria-pressed={place > 0}
      aria-label={picked.name}
      onClick={() => onToggle(id)}
    >
      <LocalMedia url={url} kind={picked.kind} />
      <span className={styles.place}>{place || null}</span>
    </button>
  );
}
