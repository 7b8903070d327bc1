import type { CSSProperties } from 'react';
import { cn } from '../../ui/cn';
import { positionInWords } from './use-track';
import styles from './SeekSlider.module.css';

const STEPS = 1000;

interface SeekSliderProps {
  label: string;
  /** In seconds. The length is 0 while it is unknown. */
  time: number;
  length: number;
  onSeek: (ratio: number) => void;
  className?: string;
}

/** Shows the position in a video or recording, and lets the user change it. */
export function SeekSlider({ label, time, length, onSeek, className }: SeekSliderProps) {
  const share = length > 0 ? Math.max(0, Math.min(1, time / length)) : 0;
  return (
    <input
      type="range"
      min={0}
      max={STEPS}
      value={Math.round(share * STEPS)}
      aria-label={label}
      aria-valuetext={positionInWords(time, length)}
      className={cn(styles.slider, className)}
      style={{ '--seek-p': `${share * 100}%` } as CSSProperties}
      onChange={({ currentTarget }) => onSeek(Number(currentTarget.value) / STEPS)}
    />
  );
}
