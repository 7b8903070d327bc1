import { type SyntheticEvent, useRef, useState } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import type { Attachment } from '../../core/records/message';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import { UploadProgress } from '../../upload/UploadProgress';
import { isVideoAttachment } from '../media/attachment-kinds';
import { knownDuration, mediaTileMeta } from '../media/media-labels';
import { isSameShape, type MediaSize } from '../media/media-geometry';
import { showFirstVideoFrame, useMediaSrc, useStableMediaUrl } from '../media/media-urls';
import { MediaFrame } from '../media/MediaFrame';
import { MediaLoadError } from '../media/MediaLoadError';
import { useMediaRecovery } from '../media/use-media-recovery';
import { useMediaSize } from '../media/use-media-size';
import { useNearViewport } from '../media/use-near-viewport';
import { useRunningUpload } from '../media/use-running-upload';
import styles from './MediaThumb.module.css';

export interface MediaThumbProps {
  file: Attachment;
  /** Adds the size of the file to the label. */
  showSize?: boolean;
  /** Width divided by height of the frame. Without this, the frame can have any shape. */
  frameRatio?: number;
  /** Whether the file is alone in its message. Then a video has a larger play icon. */
  isLarge?: boolean;
  /** Reports the real dimensions after loading. */
  onDimensions?: (size: MediaSize) => void;
}

/** A photo or the first frame of a video, with its labels. It loads when it is close to the visible area. */
export function MediaThumb({ file, frameRatio = 0, isLarge = false, ...props }: MediaThumbProps) {
  const place = useRef<HTMLSpanElement>(null);
  const isNear = useNearViewport(place);
  const source = useStableMediaUrl(file.downloadUrl || file.url);
  const display = useMediaSrc(file.url, source, isNear);
  const { recoveryUrl, failed, recover, retry } = useMediaRecovery(source);
  const [size, setSize] = useMediaSize(file);
  const [duration, setDuration] = useState(knownDuration(file));
  const upload = useRunningUpload(file.uploadId);
  const url = recoveryUrl || display;
  const isVideo = isVideoAttachment(file);
  const meta = isLarge && isVideo && !duration ? '' : mediaTileMeta({ ...file, durationSec: duration }, props.showSize);

  const measure = (width: number, height: number) => {
    setSize({ width, height });
    props.onDimensions?.({ width, height });
  };
  const handleError = () => void recover(url);
  const handleMetadata = ({ currentTarget: video }: SyntheticEvent<HTMLVideoElement>) => {
    showFirstVideoFrame(video);
    if (!duration && Number.isFinite(video.duration)) setDuration(video.duration);
    measure(video.videoWidth, video.videoHeight);
  };

  return (
    <span ref={place} className={styles.thumb}>
      <MediaFrame
        source={url}
        isMoving={isVideo || file.mime === 'image/gif'}
        isFilled={size !== null && isSameShape(size, { width: frameRatio, height: 1 })}
      >
        {url && !failed && isVideo && (
          <video
            ref={releaseFilm}
            src={`${url}#t=0.1`}
            muted
            playsInline
            preload="metadata"
            onLoadedMetadata={handleMetadata}
            onError={handleError}
          />
        )}
        {url && !failed && !isVideo && (
          <img
            src={url}
            alt=""
            decoding="async"
            draggable={false}
            onLoad={({ currentTarget }) => measure(currentTarget.naturalWidth, currentTarget.naturalHeight)}
            onError={handleError}
          />
        )}
      </MediaFrame>
      {!usableMediaSrc(file.url) && (
        <span className={styles.missing}>
          <TCIcon name={isVideo ? 'video' : 'image'} size={32} />
        </span>
      )}
      {isVideo && url && !failed && (
        <span className={cn(styles.play, isLarge && styles.large)}>
          <TCIcon name="play" size={isLarge ? 30 : 26} />
        </span>
      )}
      <MediaLoadError failed={failed} onRetry={retry} />
      {meta && !upload && <span className={styles.pill}>{meta}</span>}
      <span className={styles.upload}>
        <UploadProgress uploadId={file.uploadId} slim />
      </span>
    </span>
  );
}

/** Browsers limit the number of players. So a video that has left the page must free its own. */
const releaseFilm = (video: HTMLVideoElement) => () => {
  video.removeAttribute('src');
  video.load();
};
