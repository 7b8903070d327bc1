import { QUICK_REACTIONS } from '../../core/reactions';
import { ReactionButton } from './ReactionButton';
import styles from './Reactions.module.css';

/** The saved value when a double tap does nothing. */
export const NO_REACTION = 'off';

interface DoubleTapPickerProps {
  /** An emoji, or `NO_REACTION`. */
  value: string;
  onPick: (value: string) => void;
}

/** Chooses the reaction of a double tap on a message. */
export function DoubleTapPicker({ value, onPick }: DoubleTapPickerProps) {
  return (
    <div className={styles.panel}>
      <div className={styles.reactions}>
        {QUICK_REACTIONS.map(({ id, emoji, title }) => (
          <ReactionButton
            key={id}
            emoji={emoji}
            title={title}
            isChosen={emoji === value}
            onClick={() => onPick(emoji)}
          />
        ))}
        <button
          type="button"
          title="Выключить"
          aria-pressed={value === NO_REACTION}
          className={styles.none}
          onClick={() => onPick(NO_REACTION)}
        >
          Выкл.
        </button>
      </div>
    </div>
  );
}
