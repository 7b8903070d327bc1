/*
 * Shows a video note inside its clip shape and handles everything around the film itself: choosing
 * the address, the labels, the retry button and the upload progress. The address depends on the
 * distance to the visible area and may later be replaced by one from recovery. An error in the
 * film starts that recovery; once it has failed, the film is removed and the retry button appears.
 */
import { useRef } from 'react';
import type { Attachment } from '../../core/records/message';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import { UploadProgress } from '../../upload/UploadProgress';
import { mediaSizeLabel } from '../media/media-labels';
import { useMediaSrc, useStableMediaUrl } from '../media/media-urls';
import { isNamedShape, roundShapeClipPath, RoundShapeClipPaths } from '../media/round-shapes';
import { useMediaRecovery } from '../media/use-media-recovery';
import { useNearViewport } from '../media/use-near-viewport';
import { RoundFilm } from './RoundFilm';
import styles from './RoundPlayer.module.css';

interface RoundPlayerProps {
  file: Attachment;
  autoplay?: boolean;
  /** For example "0:12". */
  duration?: string;
  showSize: boolean;
  /** Whether the message has several files. */
  isSmall?: boolean;
}

/** A video note in its shape, with its length and size. */
export function RoundPlayer({ file, autoplay = false, duration, showSize, isSmall = false }: RoundPlayerProps) {
  // Measured on the outer element, which is there even while no film is rendered.
  const place = useRef<HTMLDivElement>(null);
  const isNear = useNearViewport(place);
  const source = useStableMediaUrl(file.downloadUrl || file.url);
  const display = useMediaSrc(file.url, source, isNear);
  const { recoveryUrl, failed, recover, retry } = useMediaRecovery(source);
  // A recovered address takes priority. As the address is part of the film's key, a change of it
  // creates a new film with fresh playback state.
  const url = recoveryUrl || display;
  // May be missing. The clip path definitions are added to the page only for a named shape, while
  // the style is computed in either case.
  const shape = file.meta?.shape;
  // Empty parts drop out together with their separator: "0:12" stands alone when the size is off,
  // and with neither part there is no label at all.
  const label = [duration, showSize && mediaSizeLabel(file.size)].filter(Boolean).join(' · ');

  return (
    <div ref={place} className={cn(styles.round, isSmall && styles.small)} data-media>
      {isNamedShape(shape) && <RoundShapeClipPaths />}
      <div className={styles.shape} style={{ clipPath: roundShapeClipPath(shape) }}>
        {url && !failed && (
          <RoundFilm key={`${url} ${autoplay}`} url={url} autoplay={autoplay} onError={() => recover(url)} />
        )}
      </div>
      {!file.url && (
        <span className={styles.play}>
          <TCIcon name="play" size={24} />
        </span>
      )}
      {failed && (
        <button
          type="button"
          aria-label="Повторить загрузку"
          className={styles.retry}
          onClick={(event) => {
            // Keeps the retry from also counting as a press on the elements around it.
            event.stopPropagation();
            retry();
          }}
        >
          <TCIcon name="refresh" size={24} />
        </button>
      )}
      {label && <span className={styles.pill}>{label}</span>}
      <UploadProgress uploadId={file.uploadId} slim />
    </div>
  );
}
