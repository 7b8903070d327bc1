/*
 * Renders each string as a picture keyed by the emoji itself, so the list must not contain
 * duplicates.
 */
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import styles from './Reactions.module.css';

/** Chosen emoji in a row. */
export function Emojis({ list }: { list: readonly string[] }) {
  return (
    <span className={styles.emojis}>
      {list.map((emoji) => (
        <EmojiPicture key={emoji} emoji={emoji} />
      ))}
    </span>
  );
}
