import { useState } from 'react';
import { isLocalMedia, usableMediaSrc } from '../core/cache/media-addresses';
import { useSettingsStore } from '../core/stores/settings-store';
import { cn } from '../ui/cn';
import { EmojiPicture } from '../ui/look/EmojiPicture';
import { useCachedStickerUrl } from './cache/use-cached-sticker-url';
import { isVideoStickerUrl } from './sticker-urls';
import styles from './StickerMedia.module.css';
import { useStickerSource } from './use-sticker-source';

interface StickerMediaProps {
  url: string;
  alt?: string;
  /** Hears whether the sticker can be shown. */
  onResult?: (isShown: boolean) => void;
}

/** A sticker of a known pack, from this device where it has a copy. It fills the frame around it. */
export function StickerMedia(props: StickerMediaProps) {
  const address = useCachedStickerUrl(props.url);
  return <StickerPicture {...props} address={address} />;
}

/** The same from any address: a picture, or a film without sound that never ends. */
export function StickerPicture({ url, address, alt = '', onResult }: StickerMediaProps & { address: string }) {
  const { source, hasFailed, recover } = useStickerSource(url, usableMediaSrc(address));
  // A copy on this device is there with the next frame: faded in, a list would blink with each letter of a search.
  const [shownUrl, setShownUrl] = useState(isLocalMedia(address) ? url : '');
  const playsByItself = useSettingsStore(({ settings }) => !settings?.powerSaving);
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
