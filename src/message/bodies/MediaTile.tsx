import type { Attachment } from '../../core/records/message';
import { isVideoAttachment } from '../media/attachment-kinds';
import { useRunningUpload } from '../media/use-running-upload';
import { MediaThumb, type MediaThumbProps } from './MediaThumb';
import styles from './MediaTile.module.css';

interface MediaTileProps extends MediaThumbProps {
  /** How many further pictures are not shown. */
  moreCount?: number;
  /** Without this, a press does not open the picture. */
  onOpen?: () => void;
}

/** A picture or video that fills its frame and opens in the viewer. */
export function MediaTile({ moreCount = 0, onOpen, ...thumb }: MediaTileProps) {
  const isUploading = useRunningUpload(thumb.file.uploadId) !== undefined;
  return (
    <span className={styles.tile}>
      <MediaThumb {...thumb} />
      {moreCount > 0 && <span className={styles.more}>+{moreCount}</span>}
      <button
        type="button"
        aria-label={openLabel(thumb.file)}
        disabled={isUploading || !onOpen}
        className={styles.open}
        onClick={(event) => {
          event.stopPropagation();
          onOpen?.();
        }}
      />
    </span>
  );
}

const openLabel = (file: Attachment): string => (isVideoAttachment(file) ? 'Открыть видео' : 'Открыть фото');
