import { useState } from 'react';
import { isLocalMedia, usableMediaSrc } from '../core/cache/media-addresses';
import { cn } from '../ui/cn';
import { EmojiPicture } from '../ui/look/EmojiPicture';
import { useSilentFilms } from '../ui/hooks/use-silent-films';
import { useCachedStickerUrl } from './cache/use-cached-sticker-url';
import { isVideoStickerUrl } from './sticker-urls';
import styles from './StickerMedia.module.css';
import { useStickerSource } from './use-sticker-source';

interface StickerMediaProps {
  url: string;
  alt?: string;
  /** Called with whether the sticker can be shown. */
  onResult?: (isShown: boolean) => void;
}

/** A sticker of a known pack. It comes from this device if there is a copy, and fills its frame. */
export function StickerMedia(props: StickerMediaProps) {
  const address = useCachedStickerUrl(props.url);
  return <StickerPicture {...props} address={address} />;
}

/** A sticker from any address: a picture, or a video that repeats without sound. */
export function StickerPicture({ url, address, alt = '', onResult }: StickerMediaProps & { address: string }) {
  const { source, hasFailed, recover } = useStickerSource(url, usableMediaSrc(address));
  // Copies on this device appear at once, without fading in. Otherwise the results of a search would blink with every
  // letter.
  const [shownUrl, setShownUrl] = useState(isLocalMedia(address) ? url : '');
  const playsByItself = useSilentFilms();
  if (hasFailed) return <LostSticker />;
  if (!source) return null;

  const handleLoad = () => {
    setShownUrl(url);
    onResult?.(true);
  };
  const handleError = () => {
    if (!recover()) onResult?.(false);
  };
  const look = { src: source, className: cn(styles.media, shownUrl === url && styles.shown), onError: handleError };

  if (isVideoStickerUrl(url) || isVideoStickerUrl(source)) {
    return (
      <video
        {...look}
        key={source}
        aria-label={alt || undefined}
        autoPlay={playsByItself}
        muted
        loop
        playsInline
        preload="metadata"
        disablePictureInPicture
        onLoadedMetadata={handleLoad}
      />
    );
  }
  return <img {...look} key={source} alt={alt} decoding="async" draggable={false} onLoad={handleLoad} />;
}

const LostSticker = () => (
  <span role="img" aria-label="Стикер недоступен" title="Стикер недоступен" className={styles.lost}>
    <EmojiPicture emoji="🖼️" size={32} />
  </span>
);
