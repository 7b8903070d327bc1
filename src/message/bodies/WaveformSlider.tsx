/*
 * Draws the bars of a recording as a slider and turns presses, drags and keys into a share from 0
 * to 1 for `onSeek`. It keeps no position of its own: the played part follows from `time` and
 * `length`, so the bars move only when the caller passes a new time.
 */
import type { KeyboardEvent, MouseEvent, PointerEvent } from 'react';
import { cn } from '../../ui/cn';
import { positionInWords, shareOf } from '../audio/use-track';
import styles from './WaveformSlider.module.css';

interface WaveformSliderProps {
  /** From 0 to 1. */
  bars: readonly number[];
  /** In seconds. */
  time: number;
  length: number;
  disabled: boolean;
  onSeek: (ratio: number) => void;
}

/**
 * Steps are shares of the whole length. Home and End rely on the limits in `seek`: from 0.3, Home
 * gives -0.7, which becomes 0, and End gives 1.3, which becomes 1.
 */
const KEY_STEPS: Readonly<Record<string, number>> = {
  ArrowLeft: -0.05,
  ArrowDown: -0.05,
  ArrowRight: 0.05,
  ArrowUp: 0.05,
  PageDown: -0.1,
  PageUp: 0.1,
  Home: -1,
  End: 1,
};

/** The waveform of a voice message. The user can press it to change the position. */
export function WaveformSlider({ bars, time, length, disabled, onSeek }: WaveformSliderProps) {
  const progress = shareOf(time, length);
  const seek = (ratio: number) => onSeek(Math.max(0, Math.min(1, ratio)));

  /** Keeps the press from counting as a press on the message. */
  const take = (event: MouseEvent | KeyboardEvent) => {
    event.preventDefault();
    event.stopPropagation();
  };
  const seekTo = (event: PointerEvent<HTMLElement>) => {
    take(event);
    const { left, width } = event.currentTarget.getBoundingClientRect();
    // In a wave 200 pixels wide, a press 50 pixels from the left edge seeks to 0.25. A width of 0
    // is skipped, because the division would give no usable share.
    if (width > 0) seek((event.clientX - left) / width);
  };
  const handlePointerDown = (event: PointerEvent<HTMLElement>) => {
    if (disabled || !event.isPrimary || event.button !== 0) return;
    // With the capture, moves keep arriving after the pointer has left the wave, and
    // `handlePointerMove` takes the capture as the sign of a drag.
    event.currentTarget.setPointerCapture(event.pointerId);
    event.currentTarget.focus({ preventScroll: true });
    seekTo(event);
  };
  const handlePointerMove = (event: PointerEvent<HTMLElement>) => {
    if (event.currentTarget.hasPointerCapture(event.pointerId)) seekTo(event);
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    const step = KEY_STEPS[event.key];
    // This check comes before `take`, so keys without a step, such as Tab, keep their normal
    // effect.
    if (disabled || step === undefined) return;
    take(event);
    seek(progress + step);
  };

  return (
    <div
      role="slider"
      tabIndex={disabled ? -1 : 0}
      aria-label="Позиция голосового сообщения"
      aria-valuemin={0}
      aria-valuemax={1000}
      aria-valuenow={Math.round(1000 * progress)}
      aria-valuetext={positionInWords(time, length)}
      aria-disabled={disabled}
      data-side-swipe
      data-message-action
      className={styles.wave}
      onPointerDownCapture={handlePointerDown}
      onPointerMove={handlePointerMove}
      onClick={take}
      onKeyDown={handleKeyDown}
    >
      {bars.map((bar, index) => (
        <span
          key={index}
          className={cn(index < Math.round(progress * bars.length) && styles.played)}
          style={{ height: Math.round(3 + 20 * bar) }}
        />
      ))}
    </div>
  );
}
