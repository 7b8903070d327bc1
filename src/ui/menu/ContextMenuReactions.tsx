/*
 * Draws a row of emoji buttons and, if `onMore` is given, a last button for further reactions. A
 * press does not call the handler directly: it goes to `onChoose` as an action, which lets the
 * menu run it and then close.
 */
import { EmojiPicture } from '../look/EmojiPicture';
import { TCIcon } from '../look/TCIcon';
import { named } from '../controls/named';
import styles from './ContextMenu.module.css';

export interface QuickReactions {
  /**
   * Each emoji is also the React key of its button, so the list must not contain duplicates.
   */
  emojis: readonly string[];
  onReact: (emoji: string) => void;
  /** Opens the complete choice of reactions. */
  onMore?: () => void;
}

/** The row of reactions at the top of a message's menu. */
export function ContextMenuReactions({
  emojis,
  onReact,
  onMore,
  onChoose,
}: QuickReactions & { onChoose: (action: () => void) => void }) {
  return (
    <div className={styles.reactions} role="group" aria-label="Быстрые реакции">
      {emojis.map((emoji) => (
        <ReactionButton key={emoji} name={`Поставить реакцию ${emoji}`} onClick={() => onChoose(() => onReact(emoji))}>
          <EmojiPicture emoji={emoji} size={22} />
        </ReactionButton>
      ))}
      {onMore && (
        <ReactionButton name="Ещё реакции" onClick={() => onChoose(onMore)}>
          <TCIcon name="chev-d" size={18} />
        </ReactionButton>
      )}
    </div>
  );
}

function ReactionButton({ name, onClick, children }: { name: string; onClick: () => void; children: React.ReactNode }) {
  // The role lets the arrow keys reach the button. It has no `data-number`, so in a grid it
  // belongs to neither column.
  return (
    <button
      type="button"
      role="menuitem"
      tabIndex={-1}
      data-reaction
      {...named(name)}
      className={styles.reaction}
      onClick={onClick}
    >
      {children}
    </button>
  );
}
