/*
 * Shows the form for a new label: a title field, a row of colour buttons and a submit button. The
 * draft belongs to the parent, so an edit is passed up as a complete new label and comes back
 * through `label`. Submitting only calls `onCreate`, and the parent then reads its own draft.
 */
import type { FormEvent } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import type { NewLabel } from './labels-api';
import { TOPIC_STATUS_COLORS } from './topics';
import styles from './Labels.module.css';

interface LabelEditorProps {
  placeholder: string;
  /** The beginning of each colour button's name, before the colour. */
  colorLabel: string;
  button: string;
  label: NewLabel;
  onChange: (label: NewLabel) => void;
  isCreating: boolean;
  onCreate: () => void;
}

/**
 * The key type comes from the palette, so a colour added there without a name here fails the type
 * check. The buttons show nothing but a colour, so these names are what a screen reader announces.
 */
const COLOR_NAMES: Record<(typeof TOPIC_STATUS_COLORS)[number], string> = {
  '#0075FF': 'синий',
  '#00A500': 'зелёный',
  '#FF7700': 'оранжевый',
  '#FF2525': 'красный',
  '#803BD5': 'фиолетовый',
  '#0096A6': 'бирюзовый',
  '#2F80ED': 'голубой',
  '#7A5CFF': 'сиреневый',
};

/** Creates a topic or a status from a title and one of eight colours. */
export function LabelEditor({
  placeholder,
  colorLabel,
  button,
  label,
  onChange,
  isCreating,
  onCreate,
}: LabelEditorProps) {
  // A title of spaces only counts as empty. While a creation is running, a second one cannot
  // start.
  const isReady = label.title.trim() !== '' && !isCreating;
  const handleSubmit = (event: FormEvent) => {
    // Without this, the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (isReady) onCreate();
  };
  return (
    <form className={styles.editor} onSubmit={handleSubmit}>
      <Input
        clearable
        placeholder={placeholder}
        aria-label={placeholder}
        value={label.title}
        onChange={(event) => onChange({ ...label, title: event.target.value })}
      />
      <div className={styles.line}>
        <div className={styles.swatches}>
          {TOPIC_STATUS_COLORS.map((color) => (
            <button
              key={color}
              type="button"
              title={COLOR_NAMES[color]}
              aria-label={`${colorLabel}: ${COLOR_NAMES[color]}`}
              aria-pressed={color === label.color}
              className={styles.swatch}
              style={{ color }}
              onClick={() => onChange({ ...label, color })}
            />
          ))}
        </div>
        <Btn type="submit" size="sm" disabled={!isReady}>
          {isCreating ? 'Создание...' : button}
        </Btn>
      </div>
    </form>
  );
}
