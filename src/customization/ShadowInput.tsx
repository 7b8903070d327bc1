/*
 * Splits a CSS shadow string into four lengths and a colour, gives each part a control, and joins
 * the parts into a new string on each accepted edit. The parent's string is the one copy of the
 * shadow and is parsed again on every render. A length field also holds the raw text being typed,
 * so an unfinished number stays visible without reaching the parent.
 */
import { useState } from 'react';
import { Input } from '../ui/controls/Input';
import { ColorAlphaInput } from './ColorAlphaInput';
import { type ShadowParts, shadowParts } from './theme-fields';
import styles from './ThemeEditor.module.css';

const LENGTHS = [
  { part: 'x', label: 'По горизонтали', min: -24, max: 24 },
  { part: 'y', label: 'По вертикали', min: -48, max: 48 },
  { part: 'blur', label: 'Размытие', min: 0, max: 100 },
  { part: 'spread', label: 'Расширение', min: -24, max: 24 },
] as const;

interface ShadowInputProps {
  id: string;
  /** A shadow, or "none". */
  value: string;
  onChange: (value: string) => void;
}

/** Edits the offset, blur, spread and colour of a shadow. */
export function ShadowInput({ id, value, onChange }: ShadowInputProps) {
  const parts = shadowParts(value);
  // Lays the changed part over the parsed ones. With lengths 0, 4, 8, 0, a new blur of 12 gives
  // "0px 4px 12px 0px" and the old colour.
  const change = (changed: Partial<ShadowParts>) => {
    const { x, y, blur, spread, color } = { ...parts, ...changed };
    onChange(`${x}px ${y}px ${blur}px ${spread}px ${color}`);
  };
  return (
    <div className={styles.shadow}>
      {LENGTHS.map(({ part, label, min, max }) => (
        <LengthInput
          key={part}
          id={part === 'x' ? id : undefined}
          label={label}
          min={min}
          max={max}
          value={parts[part]}
          onChange={(length) => change({ [part]: length })}
        />
      ))}
      <ColorAlphaInput
        id={`${id}-color`}
        label="Цвет тени"
        value={parts.color}
        onChange={(color) => change({ color })}
      />
    </div>
  );
}

interface LengthInputProps {
  id?: string;
  label: string;
  min: number;
  max: number;
  value: number;
  onChange: (value: number) => void;
}

/** A number field with limits. A half-typed text may not be a number yet. */
function LengthInput({ value, min, max, onChange, ...field }: LengthInputProps) {
  // Null means that nobody is typing and the field shows the value from the props. Blur returns to
  // null, which drops refused text.
  const [text, setText] = useState<string | null>(null);
  const handleChange = (typed: string) => {
    setText(typed);
    const number = Number(typed);
    // Number('') is 0, so without the trim test clearing the field would set the length to 0. With
    // a maximum of 24, typing 30 reports 3 and then nothing more.
    if (typed.trim() !== '' && Number.isFinite(number) && number >= min && number <= max) onChange(number);
  };
  return (
    <Input
      {...field}
      type="number"
      min={min}
      max={max}
      value={text ?? value}
      onChange={({ target }) => handleChange(target.value)}
      onBlur={() => setText(null)}
    />
  );
}
