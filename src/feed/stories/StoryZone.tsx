import { type PointerEvent, useRef } from 'react';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './StoryViewer.module.css';

/** A longer press was meant to stop the story, not to leave it. */
const HOLD_MS = 320;

interface StoryZoneProps {
  side: 'previous' | 'next';
  /** There is nothing to go back to. */
  isFirst?: boolean;
  onMove: () => void;
  onHold: (isHeld: boolean) => void;
}

/** Half of the window: a tap turns the page, a held finger stops it. */
export function StoryZone({ side, isFirst = false, onMove, onHold }: StoryZoneProps) {
  const press = useRef({ start: 0, heldMs: 0 });

  const handleDown = (event: PointerEvent<HTMLButtonElement>) => {
    if (event.button !== 0) return;
    // The release counts here wherever it happens.
    event.currentTarget.setPointerCapture(event.pointerId);
    press.current = { start: event.timeStamp, heldMs: 0 };
    onHold(true);
  };
  const handleRelease = (event: PointerEvent) => {
    press.current.heldMs = event.timeStamp - press.current.start;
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
      onClick={({ detail }) => {
        const isByKey = detail === 0;
        if (isByKey || press.current.heldMs < HOLD_MS) onMove();
      }}
    >
      {!isFirst && (
        <span className={styles.arrow}>
          <TCIcon name={isNext ? 'chev-r' : 'chev-l'} size={22} />
        </span>
      )}
    </button>
  );
}
