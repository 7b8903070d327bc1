/*
 * Previews a local file from its URL, and falls back to an icon for plain files, a missing URL or
 * a format that the browser fails to load.
 */
import { useState } from 'react';
import { showFirstVideoFrame } from '../../message/media/media-urls';
import { TCIcon } from '../../ui/look/TCIcon';
import type { PendingAttachment } from './trays';
import styles from './LocalMedia.module.css';

/** A picture or video that is not uploaded yet. Some browsers cannot show every format. */
export function LocalMedia({ url, kind }: Pick<PendingAttachment, 'url' | 'kind'>) {
  // Nothing resets this, so after a failure the icon stays as long as the component is mounted.
  const [hasFailed, setHasFailed] = useState(false);
  if (hasFailed || !url || kind === 'file') {
    return <TCIcon name={kind === 'video' ? 'video' : 'image'} size={24} className={styles.icon} />;
  }
  if (kind === 'photo') {
    return <img src={url} alt="" loading="lazy" decoding="async" onError={() => setHasFailed(true)} />;
  }
  // Every kind except photo and file is drawn as a muted video, but only `video` gets the play
  // badge. Both load events ask for the first frame.
  return (
    <>
      <video
        src={url}
        muted
        playsInline
        preload="metadata"
        onLoadedMetadata={(event) => showFirstVideoFrame(event.currentTarget)}
        onLoadedData={(event) => showFirstVideoFrame(event.currentTarget)}
        onError={() => setHasFailed(true)}
      />
      {kind === 'video' && (
        <span className={styles.film}>
          <TCIcon name="play" size={12} />
        </span>
      )}
    </>
  );
}
