import { type CSSProperties, useState } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import { useDelayedFlag } from '../../ui/hooks/use-delayed-flag';
import { attachmentDimensions, type MediaSize } from '../media/media-geometry';
import { MediaLoadError } from '../media/MediaLoadError';
import { useCachedMediaUrl } from '../media/media-urls';
import { useMediaRecovery } from '../media/use-media-recovery';
import type { LightboxItem } from './lightbox-store';
import { addressOf } from './viewed-item';
import { ViewedFrame } from './ViewedFrame';
import type { ViewerLie } from './viewer-view';

/** Decoding a picture with more pixels would block the screen. Smaller ones are ready with the next frame. */
const LARGE_PIXELS = 12_000_000;

interface LightboxImageProps {
  item: LightboxItem;
  alt: string;
  /** The zoom, position and rotation of the shown picture. The neighbours have none. */
  lie?: ViewerLie;
  style?: CSSProperties;
}

/** A picture in the viewer. While it loads, the copy from the chat is shown. */
export function LightboxImage({ item, alt, lie, style }: LightboxImageProps) {
  const address = addressOf(item);
  const cachedUrl = useCachedMediaUrl(address);
  const { recoveryUrl, failed, recover, retry } = useMediaRecovery(address);
  const url = recoveryUrl || cachedUrl;
  const [loaded, setLoaded] = useState<MediaSize | null>(null);
  const size = loaded ?? attachmentDimensions(item);
  const isLarge = size !== null && size.width * size.height > LARGE_PIXELS;
  const preview = [item.url, item.previewUrl].find((copy) => copy && copy !== address);

  // A picture from this device is there at once, and needs no sign.
  const isSlow = useDelayedFlag(loaded || failed ? null : url, 300);

  return (
    <ViewedFrame size={size} lie={lie} waitingFor={lie && isSlow && 'Загрузка изображения'}>
      {preview && !loaded && <img src={usableMediaSrc(preview)} alt="" draggable={false} style={style} />}
      <img
        src={url}
        alt={alt}
        data-viewed={lie && ''}
        draggable={false}
        decoding={isLarge ? 'async' : 'sync'}
        hidden={failed}
        style={style}
        onLoad={({ currentTarget: image }) => setLoaded({ width: image.naturalWidth, height: image.naturalHeight })}
        onError={() => recover(url)}
      />
      <MediaLoadError failed={failed} onRetry={retry} />
    </ViewedFrame>
  );
}
