import { useCallback, useState } from 'react';
import { cn } from '../cn';
import { fontSizeToken } from '../font-size-token';
import styles from './EmojiPicture.module.css';

/** Where the app serves its emoji pictures from, one file a code. */
export const EMOJI_ASSET_BASE = '/assets/images/emoji';

export interface EmojiPictureProps {
  /** The emoji itself. */
  emoji: string;
  size?: number;
}

/** An emoji of a text as a picture, the same on every device; the device's own emoji stands in until it is there. */
export function EmojiPicture({ emoji, size = 16 }: EmojiPictureProps) {
  return <PictureOfText key={emoji} emoji={emoji} size={size} />;
}

export interface EmojiImageProps {
  /** Code points in hexadecimal, joined by "-". */
  unified: string;
  size?: number;
  alt?: string;
  /** Loads at once instead of when it comes into view. */
  eager?: boolean;
}

/** An emoji by its code, for places that show hundreds: nothing is drawn anew when its picture arrives. */
export function EmojiImage({ unified, size = 28, alt = '', eager = false }: EmojiImageProps) {
  const [lost, setLost] = useState({ unified, count: 0 });
  const failures = lost.unified === unified ? lost.count : 0;
  const address = pictureAddresses(unified.toLowerCase())[failures];
  if (!address) {
    return (
      <span className={cn(styles.picture, styles.large)} style={{ width: size, height: size }}>
        <span className={styles.text} style={{ fontSize: fontSizeToken(size * 0.8) }}>
          {unifiedToNative(unified)}
        </span>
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

/** The emoji of a code; empty when the code is none. */
export function unifiedToNative(unified: string): string {
  try {
    return String.fromCodePoint(...unified.split('-').map((part) => Number.parseInt(part, 16)));
  } catch {
    return ''; // A part that is no code point.
  }
}

function PictureOfText({ emoji, size }: Required<EmojiPictureProps>) {
  const { image, isLoaded } = useFirstImage(emojiCode(emoji));
  return (
    <span className={cn(styles.picture, size >= 32 && styles.large)} style={{ width: size, height: size }}>
      {!isLoaded && (
        <span className={styles.text} style={{ fontSize: fontSizeToken(size) }} aria-hidden={image ? true : undefined}>
          {emoji}
        </span>
      )}
      {image && (
        <img {...image} alt={emoji} draggable={false} className={cn(styles.image, isLoaded && styles.loaded)} />
      )}
    </span>
  );
}

/** The first picture of a code that can be loaded; no `image` when there is none. */
function useFirstImage(code: string) {
  const [failures, setFailures] = useState(0);
  const [isLoaded, setIsLoaded] = useState(false);
  const address = pictureAddresses(code)[failures];
  // A picture that the browser still holds may be complete before anybody listens.
  const ref = useCallback((element: HTMLImageElement | null) => {
    if (element?.complete && element.naturalWidth > 0) setIsLoaded(true);
  }, []);
  const image = address
    ? { ref, src: address, onLoad: () => setIsLoaded(true), onError: () => setFailures(failures + 1) }
    : null;
  return { image, isLoaded };
}

/** Until then its place is tinted. */
const markLoaded = (picture: HTMLImageElement): void => void (picture.dataset.loaded = '');

function watchPicture(picture: HTMLImageElement | null) {
  if (picture?.complete && picture.naturalWidth > 0) markLoaded(picture);
  // Whoever scrolls past hundreds of emojis does not wait for their pictures.
  return () => queueMicrotask(() => picture?.isConnected || picture?.removeAttribute('src'));
}

/** The files are named by the full form; others come without the mark that asks for the coloured one. */
function pictureAddresses(code: string): string[] {
  const emoji = unifiedToNative(code).replaceAll(COLOUR_MARK, '');
  const names = [emojiCode(emoji.replace(NEEDS_MARK, `$&${COLOUR_MARK}`)), emojiCode(emoji)];
  return [...new Set(names)].filter(Boolean).map((name) => `${EMOJI_ASSET_BASE}/${name}.png`);
}

const COLOUR_MARK = '\ufe0f';
/** Signs that are letters of a text unless the mark follows, such as a heart or a digit. */
const NEEDS_MARK = /(?!\p{Emoji_Presentation})\p{Emoji}(?!\p{Emoji_Modifier})/gu;

const emojiCode = (emoji: string): string =>
  [...emoji].map((character) => (character.codePointAt(0) ?? 0).toString(16).padStart(4, '0')).join('-');
