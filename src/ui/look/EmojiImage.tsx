import { useState } from 'react';
import { nextConnection } from '../../core/on-return';
import { useNextAttempt } from '../../core/use-next-attempt';
import { fontSizeToken } from '../font-size-token';
import { pictureAddresses, unifiedToNative } from './EmojiPicture';
import styles from './EmojiPicture.module.css';

interface EmojiImageProps {
  /** Code points in hexadecimal, joined by "-". */
  unified: string;
  size?: number;
  alt?: string;
  /** Loads the picture at once, not when it becomes visible. */
  eager?: boolean;
}

/** An emoji by its code, for places with hundreds of them. Does not render again when the picture loads. */
export function EmojiImage({ unified, size = 28, alt = '', eager = false }: EmojiImageProps) {
  const [lost, setLost] = useState({ unified, count: 0 });
  const failures = lost.unified === unified ? lost.count : 0;
  const address = pictureAddresses(unified.toLowerCase())[failures];
  useNextAttempt(!address, () => setLost({ unified, count: 0 }), nextConnection);
  if (!address) {
    return (
      <span className={styles.character} style={{ width: size, height: size, fontSize: fontSizeToken(size * 0.8) }}>
        {unifiedToNative(unified)}
      </span>
    );
  }
  return (
    <img
      key={address}
      ref={watchPicture}
      src={address}
      alt={alt}
      width={size}
      height={size}
      loading={eager ? 'eager' : 'lazy'}
      draggable={false}
      className={styles.ofCode}
      onLoad={(event) => markLoaded(event.currentTarget)}
      onError={() => setLost({ unified, count: failures + 1 })}
    />
  );
}

/** Until then, a tinted background is shown. */
const markLoaded = (picture: HTMLImageElement): void => void (picture.dataset.loaded = '');

function watchPicture(picture: HTMLImageElement | null) {
  if (picture?.complete && picture.naturalWidth > 0) markLoaded(picture);
  // Cancels the download when the user has scrolled past the emoji.
  return () => queueMicrotask(() => picture?.isConnected || picture?.removeAttribute('src'));
}
