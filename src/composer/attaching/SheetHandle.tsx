/*
 * Turns a press or a vertical pull on the handle into calls to its owner, which holds the expanded
 * state.
 */
import { type PointerEvent, useRef } from 'react';
import { spendPress } from '../../core/user-acts';
import styles from './SheetHandle.module.css';

const MIN_DRAG = 40;
const MIN_DRAG_DOWN = 80;

interface SheetHandleProps {
  isExpanded: boolean;
  onToggle: () => void;
  onUp: () => void;
  onDown: () => void;
}

/** The handle at the top of a sheet. A press changes the sheet's height. A pull does the same or closes the sheet. */
export function SheetHandle({ isExpanded, onToggle, onUp, onDown }: SheetHandleProps) {
  const startY = useRef<number>(null);

  const handleDown = (event: PointerEvent) => {
    // Capture brings the pointerup here even when the finger has left the small handle.
    event.currentTarget.setPointerCapture(event.pointerId);
    startY.current = event.clientY;
  };
  const handleUp = (event: PointerEvent) => {
    if (startY.current === null) return;
    const distance = event.clientY - startY.current;
    startY.current = null;
    // Distances grow downwards. At -50, spendPress and onUp run; at 60, only spendPress; at 90,
    // spendPress and onDown. Up to 40 either way, the click alone acts.
    if (Math.abs(distance) > MIN_DRAG) spendPress();
    if (distance < -MIN_DRAG) onUp();
    if (distance > MIN_DRAG_DOWN) onDown();
  };
  const handleCancel = () => {
    startY.current = null;
  };

  return (
    <button
      type="button"
      className={styles.handle}
      aria-label={isExpanded ? 'Свернуть панель' : 'Развернуть панель'}
      onPointerDown={handleDown}
      onPointerUp={handleUp}
      onPointerCancel={handleCancel}
      onClick={onToggle}
    />
  );
}
