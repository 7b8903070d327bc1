/*
 * Draws the rows for files and links. A file row opens its address outside the app by itself,
 * while a link row only reports the press and leaves the next step to its parent.
 */
import { resolveMediaUrl } from '../../core/cache/media-addresses';
import { showAddress } from '../../core/text/web-address';
import { FileNameEllipsis } from '../../message/media/FileNameEllipsis';
import { openExternalUrl } from '../../platform/browser/external-links';
import { IconTile } from '../../ui/look/IconTile';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './ChatMediaGallery.module.css';
import { formatGallerySize } from './gallery-labels';
import type { ChatMediaItem } from './media-gallery-api';

export function GalleryFile({ item }: { item: ChatMediaItem }) {
  // The address is resolved at the press, not while the row is drawn.
  const open = () => void openExternalUrl(resolveMediaUrl(item.url)?.href ?? '');
  const size = formatGallerySize(item.size);
  return (
    <button type="button" className={styles.row} onClick={open}>
      <IconTile icon="doc" tone="purple" />
      <span className={styles.text}>
        <FileNameEllipsis name={item.name} />
        {size && <small>{size}</small>}
      </span>
      <TCIcon name="chev-r" size={17} />
    </button>
  );
}

export const GalleryLink = ({ item, onOpen }: { item: ChatMediaItem; onOpen: (item: ChatMediaItem) => void }) => (
  <button type="button" className={styles.row} onClick={() => onOpen(item)}>
    <TCIcon name="globe" />
    <span className={styles.text}>
      <b>{showAddress(item.url).replace(/^https?:\/\//i, '')}</b>
      {item.text && <small>{item.text}</small>}
    </span>
  </button>
);
