import { useState } from 'react';
import { IconBtn } from './IconBtn';
import { padDatePart } from './picker-dates';
import styles from './DateTimePicker.module.css';

interface TimePartFieldProps {
  /** The accessible name of the field. */
  label: string;
  stepLabels: { up: string; down: string };
  /** The current hours or minutes. Null without a date. */
  part: number | null;
  max: number;
  onChange: (part: number) => void;
  onStep: (direction: 1 | -1) => void;
}

/** The hours or the minutes of a time: a field for two digits, and a button for each direction. */
export function TimePartField({ label, stepLabels, part, max, onChange, onStep }: TimePartFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const [seen, setSeen] = useState({ part, typed });
  if (part !== seen.part || typed !== seen.typed) {
    setSeen({ part, typed });
    // Voice control presses other controls without leaving the field.
    if (typed === seen.typed) setTyped(null);
  }

  const handleType = (text: string) => {
    const digits = text.replace(/\D/g, '').slice(0, 2);
    setTyped(digits);
    if (digits && Number(digits) <= max) onChange(Number(digits));
  };
  const handleBlur = () => {
    if (typed) onChange(Math.min(Number(typed), max));
    setTyped(null);
  };

  const shown = part === null ? '' : padDatePart(part);
  return (
    <div className={styles.part}>
      <IconBtn icon="chev-u" title={stepLabels.up} onClick={() => onStep(1)} />
      <input
        className={styles.partField}
        value={typed ?? shown}
        inputMode="numeric"
        placeholder="--"
        aria-label={label}
        onFocus={(event) => event.target.select()}
        onChange={(event) => handleType(event.target.value)}
        onBlur={handleBlur}
      />
      <IconBtn icon="chev-d" title={stepLabels.down} onClick={() => onStep(-1)} />
    </div>
  );
}
