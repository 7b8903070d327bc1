/*
 * Splits one colour text into a colour field and an opacity slider. Either control joins its new
 * half with the current other half, so changing one keeps the other.
 */
import { toHexByte } from './read-theme-values';
import styles from './ThemeEditor.module.css';

interface ColorAlphaInputProps {
  id: string;
  label: string;
  /** "#rrggbb" or "#rrggbbaa". */
  value: string;
  /** Called with all eight digits. */
  onChange: (value: string) => void;
}

const OPAQUE = 255;

/** Chooses a colour and its opacity. */
export function ColorAlphaInput({ id, label, value, onChange }: ColorAlphaInputProps) {
  // The browser's colour field accepts only six digits, so the last two must be cut off.
  const color = value.slice(0, 7);
  // A value without the last two digits counts as opaque. "#11223380" gives 0x80 = 128, shown as
  // 50%.
  const alpha = value.length === 9 ? Number.parseInt(value.slice(7), 16) : OPAQUE;
  const percent = `${Math.round((alpha / OPAQUE) * 100)}%`;
  return (
    <div className={styles.color}>
      <label htmlFor={id} className={styles.picker}>
        <input
          id={id}
          type="color"
          aria-label={label}
          value={color}
          onChange={({ target }) => onChange(target.value + toHexByte(alpha))}
        />
        <span>{color.toUpperCase()}</span>
      </label>
      <label className={styles.alpha}>
        <span>Непрозрачность</span>
        <output>{percent}</output>
        <input
          type="range"
          aria-label={`${label}: непрозрачность`}
          aria-valuetext={percent}
          min={0}
          max={OPAQUE}
          value={alpha}
          onChange={({ target }) => onChange(color + toHexByte(Number(target.value)))}
        />
      </label>
    </div>
  );
}
