import { QUICK_REACTIONS, reactionEmoji } from '../../core/reactions';
import { Emojis } from './Emojis';
import { ReactionButton } from './ReactionButton';
import styles from './Reactions.module.css';

const MAX_CHOSEN = 3;

interface QuickReactionsPickerProps {
  /** The ids of the chosen reactions, in the order in which they were chosen. */
  value: readonly string[];
  onChange: (ids: string[]) => void;
}

/** Chooses the reactions that the menu of a message offers first. */
export function QuickReactionsPicker({ value, onChange }: QuickReactionsPickerProps) {
  const isFull = value.length >= MAX_CHOSEN;
  const toggle = (id: string) =>
    onChange(value.includes(id) ? value.filter((chosen) => chosen !== id) : [...value, id]);
  return (
    <div className={styles.panel}>
      <p className={styles.hint}>Выберите до {MAX_CHOSEN} реакций для быстрой панели</p>
      <div className={styles.reactions}>
        {QUICK_REACTIONS.map(({ id, emoji, title }) => (
          <ReactionButton
            key={id}
            emoji={emoji}
            title={title}
            isChosen={value.includes(id)}
            disabled={isFull && !value.includes(id)}
            onClick={() => toggle(id)}
          />
        ))}
      </div>
      <p className={styles.hint}>
        Выбрано: <Emojis list={value.map(reactionEmoji)} />
      </p>
    </div>
  );
}
