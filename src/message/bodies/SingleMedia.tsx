/*
 * Lays out one photo or video and opens it in the viewer. The frame follows the file's own
 * dimensions, or a fixed ratio inside a post.
 */
import { use } from 'react';
import type { Attachment, Message } from '../../core/records/message';
import { mediaFrameStyle, mediaTargetWidthStyle, snapMediaRatio } from '../media/media-geometry';
import { onlyFile } from '../media/only-file';
import { POST_RATIO, PostFrameContext, postFrameStyle } from '../media/post-frame';
import { useMediaSize } from '../media/use-media-size';
import { useShowMediaSizeBadges } from '../media/use-size-badges';
import { MediaTile } from './MediaTile';
import { openInViewer } from './open-viewer';
import styles from './SingleMedia.module.css';

interface SingleMediaProps {
  msg: Message;
  /** By default, the only file of the message. */
  file?: Attachment;
  mediaSizeBadges?: boolean;
}

/** One photo or video. Its frame has the right shape even before anything has loaded. */
export function SingleMedia({ msg, file = onlyFile(msg), mediaSizeBadges }: SingleMediaProps) {
  // The setter also goes to the tile, so the dimensions measured after loading correct the frame
  // if they were unknown or different.
  const [size, setSize] = useMediaSize(file);
  const showSize = useShowMediaSizeBadges(mediaSizeBadges);
  // 0 by 0 stands for unknown dimensions, and the geometry helpers receive it as such.
  const { width, height } = size ?? { width: 0, height: 0 };
  const isPost = use(PostFrameContext);
  // The frame style is spread last, so it wins wherever both set the same property. In a post this
  // whole style is unused.
  const ownFrame = { ...mediaTargetWidthStyle(width, height), ...mediaFrameStyle(width, height) };
  return (
    <div className={styles.single} style={isPost ? postFrameStyle(POST_RATIO) : ownFrame}>
      <MediaTile
        file={file}
        isLarge
        showSize={showSize}
        frameRatio={isPost ? POST_RATIO : snapMediaRatio(width, height)}
        onDimensions={setSize}
        onOpen={file.url ? () => openInViewer(msg, [file]) : undefined}
      />
    </div>
  );
}
