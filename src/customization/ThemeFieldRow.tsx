/*
 * Draws one theme field as a header that can unfold into the control for its kind. The parent
 * decides whether the row is open and owns the value; the row just reports toggles and new values.
 * A changed field gets a reset button, which sits beside the toggle because HTML doesn't allow a
 * button inside a button.
 */
import { useId } from 'react';
import { IconBtn } from '../ui/controls/IconBtn';
import { Select } from '../ui/controls/Select';
import { TCIcon } from '../ui/look/TCIcon';
import { ColorAlphaInput } from './ColorAlphaInput';
import { ShadowInput } from './ShadowInput';
import { THEME_FONT_SIZES, type ThemeField } from './theme-fields';
import styles from './ThemeEditor.module.css';

interface ThemeFieldRowProps {
  field: ThemeField;
  /** The value that the user has set. */
  own: string | undefined;
  /** The value that applies now. */
  shown: string;
  isOpen: boolean;
  onToggle: () => void;
  /** `undefined` restores the default value. */
  onChange: (value: string | undefined) => void;
}

/** One token of the theme. Opening the row shows its control. */
export function ThemeFieldRow({ field, own, shown, isOpen, onToggle, onChange }: ThemeFieldRowProps) {
  const { kind, label, description, fallback = '' } = field;
  // The test is for undefined and not for emptiness, so an empty string also counts as the user's
  // own value and can be reset.
  const isChanged = own !== undefined;
  const state = isChanged ? 'Изменено' : 'Авто';
  return (
    <div className={styles.field}>
      <div className={styles.head}>
        <button type="button" aria-expanded={isOpen} onClick={onToggle}>
          {kind === 'color' && <i style={{ background: shown }} />}
          <b>{label}</b>
          <small>{kind === 'size' ? shown || fallback : state}</small>
          {!isChanged && <TCIcon name={isOpen ? 'minus' : 'plus'} size={17} />}
        </button>
        {isChanged && (
          <>
            <IconBtn icon="refresh" size={17} title={`Сбросить: ${label}`} onClick={() => onChange(undefined)} />
            <span className={styles.sign}>
              <TCIcon name={isOpen ? 'minus' : 'plus'} size={17} />
            </span>
          </>
        )}
      </div>
      {isOpen && (
        <div className={styles.body}>
          <p>{description}</p>
          <ThemeControl field={field} value={own ?? shown} onChange={onChange} />
        </div>
      )}
    </div>
  );
}

/**
 * Picks the control by kind. An empty value is replaced before it reaches a control: opaque black
 * for a colour, "none" for a shadow, and the field's fallback for a size or a font.
 */
function ThemeControl({ field, value, onChange }: Pick<ThemeFieldRowProps, 'field' | 'onChange'> & { value: string }) {
  const id = useId();
  const { kind, label, fallback = '', choices = [] } = field;
  switch (kind) {
    case 'color':
      return <ColorAlphaInput id={id} label={label} value={value || '#000000ff'} onChange={onChange} />;
    case 'shadow':
      return <ShadowInput id={id} value={value || 'none'} onChange={onChange} />;
    default: {
      // The select finds its current option by exact text, so a stored size needs the same form as
      // here: 14 becomes the value "14px" and the name "14 px".
      const options =
        kind === 'size'
          ? THEME_FONT_SIZES.map((size) => ({ value: `${size}px`, name: `${size} px` }))
          : choices.map((choice) => ({ value: choice, name: familyName(choice) }));
      return (
        <Select aria-label={label} value={value || fallback} onChange={({ target }) => onChange(target.value)}>
          {options.map((option) => (
            <option key={option.value} value={option.value}>
              {option.name}
            </option>
          ))}
        </Select>
      );
    }
  }
}

/**
 * Keeps the first family of a font list, without single quotes: "'Open Sans', sans-serif" gives
 * "Open Sans".
 */
const familyName = (fonts: string): string => (fonts.split(',')[0] ?? '').replaceAll("'", '');
