/*
 * Draws one reaction as a toggle button for both reaction pickers. The caller decides whether it
 * is chosen or disabled; `named` receives the title because the button shows only a picture.
 */
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import { named } from '../../ui/controls/named';
import styles from './Reactions.module.css';

interface ReactionButtonProps {
  emoji: string;
  title: string;
  isChosen: boolean;
  disabled?: boolean;
  onClick: () => void;
}

export function ReactionButton({ emoji, title, isChosen, disabled, onClick }: ReactionButtonProps) {
  return (
    <button
      type="button"
      {...named(title)}
      aria-pressed={isChosen}
      disabled={disabled}
      className={styles.reaction}
      onClick={onClick}
    >
      <EmojiPicture emoji={emoji} size={22} />
    </button>
  );
}
