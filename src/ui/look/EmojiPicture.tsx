import { useCallback, useState } from 'react';
import { nextConnection } from '../../core/on-return';
import { useNextAttempt } from '../../core/use-next-attempt';
import { cn } from '../cn';
import { fontSizeToken } from '../font-size-token';
import styles from './EmojiPicture.module.css';

/** The folder of the emoji pictures. Each emoji has its own file, named by its code. */
export const EMOJI_ASSET_BASE = '/assets/images/emoji';

interface EmojiPictureProps {
  /** The emoji itself. */
  emoji: string;
  size?: number;
}

/** Shows an emoji as a picture, the same on every device. Until it loads, the device's own emoji is shown. */
export function EmojiPicture({ emoji, size = 16 }: EmojiPictureProps) {
  return <PictureOfText key={emoji} emoji={emoji} size={size} />;
}

/** Converts a code to its emoji. Empty if the code is invalid. */
export function unifiedToNative(unified: string): string {
  try {
    return String.fromCodePoint(...unified.split('-').map((part) => Number.parseInt(part, 16)));
  } catch {
    return ''; // A part of the code is no code point.
  }
}

function PictureOfText({ emoji, size }: Required<EmojiPictureProps>) {
  const { image, isLoaded } = useFirstImage(emojiCode(emoji));
  return (
    <span
      className={cn(styles.picture, size >= 32 && styles.large, isLoaded && styles.loaded)}
      style={{ width: size, height: size }}
    >
      <span className={styles.text} style={{ fontSize: fontSizeToken(size) }} aria-hidden={image ? true : undefined}>
        {emoji}
      </span>
      {image && <img {...image} alt={emoji} draggable={false} className={styles.image} />}
    </span>
  );
}

/** The first picture of a code that loads. `image` is missing if none does. */
function useFirstImage(code: string) {
  const [failures, setFailures] = useState(0);
  const [isLoaded, setIsLoaded] = useState(false);
  const address = pictureAddresses(code)[failures];
  useNextAttempt(!address, () => setFailures(0), nextConnection);
  // A picture from the browser's cache may be complete before the listener is added.
  const ref = useCallback((element: HTMLImageElement | null) => {
    if (element?.complete && element.naturalWidth > 0) setIsLoaded(true);
  }, []);
  const image = address
    ? { ref, src: address, onLoad: () => setIsLoaded(true), onError: () => setFailures(failures + 1) }
    : null;
  return { image, isLoaded };
}

/** Tries the file with the full name first. Some emoji come without the character for the coloured form. */
export function pictureAddresses(code: string): string[] {
  const emoji = unifiedToNative(code).replaceAll(COLOUR_MARK, '');
  const names = [emojiCode(emoji.replace(NEEDS_MARK, `$&${COLOUR_MARK}`)), emojiCode(emoji)];
  return [...new Set(names)].filter(Boolean).map((name) => `${EMOJI_ASSET_BASE}/${name}.png`);
}

const COLOUR_MARK = '\ufe0f';
/** Characters that are plain text without that character, such as a heart or a digit. */
const NEEDS_MARK = /(?!\p{Emoji_Presentation})\p{Emoji}(?!\p{Emoji_Modifier})/gu;

const emojiCode = (emoji: string): string =>
  [...emoji].map((character) => (character.codePointAt(0) ?? 0).toString(16).padStart(4, '0')).join('-');
