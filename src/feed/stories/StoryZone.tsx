import { type PointerEvent, useRef } from 'react';
import { spendPress } from '../../core/user-acts';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './StoryViewer.module.css';

/** A longer press pauses the story and does not change it. */
const HOLD_MS = 320;

interface StoryZoneProps {
  side: 'previous' | 'next';
  /** Whether there is no earlier story. */
  isFirst?: boolean;
  onMove: () => void;
  onHold: (isHeld: boolean) => void;
}

/** One half of the window. A tap changes the story, and a held finger pauses it. */
export function StoryZone({ side, isFirst = false, onMove, onHold }: StoryZoneProps) {
  const start = useRef(0);

  const handleDown = (event: PointerEvent<HTMLButtonElement>) => {
    if (event.button !== 0) return;
    // The release is reported here even when the finger has moved elsewhere.
    event.currentTarget.setPointerCapture(event.pointerId);
    start.current = event.timeStamp;
    onHold(true);
  };
  const handleRelease = (event: PointerEvent) => {
    if (event.timeStamp - start.current >= HOLD_MS) spendPress();
    onHold(false);
  };

  const isNext = side === 'next';
  return (
    <button
      type="button"
      aria-label={isNext ? 'Следующая история' : 'Предыдущая история'}
      className={styles.zone}
      data-side={side}
      onPointerDown={handleDown}
      onPointerUp={handleRelease}
      onPointerCancel={handleRelease}
      onClick={onMove}
    >
      {!isFirst && (
        <span className={styles.arrow}>
          <TCIcon name={isNext ? 'chev-r' : 'chev-l'} size={22} />
        </span>
      )}
    </button>
  );
}
