/*
 * Draws one button for each option and marks the one whose value equals `value`. It holds no
 * state: a press hands the option's value to `onPick`, and the mark moves once the caller passes a
 * new `value`.
 */
import { TCIcon } from '../look/TCIcon';
import styles from './OptionList.module.css';

interface OptionListProps<Value extends string> {
  /** The accessible name of the list. */
  label: string;
  /**
   * The values must differ from each other, because they also serve as React keys.
   */
  options: readonly { value: Value; label: string }[];
  value: Value;
  onPick: (value: Value) => void;
}

/** The choices of a row, listed below it. */
export function OptionList<Value extends string>({ label, options, value, onPick }: OptionListProps<Value>) {
  return (
    <div role="group" aria-label={label} className={styles.list}>
      {options.map((option) => {
        const isChosen = option.value === value;
        return (
          <button
            key={option.value}
            type="button"
            aria-pressed={isChosen}
            className={styles.option}
            onClick={() => onPick(option.value)}
          >
            {option.label}
            {isChosen && <TCIcon name="check-sq" size={18} />}
          </button>
        );
      })}
    </div>
  );
}
