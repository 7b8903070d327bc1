import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';

interface Drag {
  index: number;
  /** The place that the row would take if it were dropped now. */
  target: number;
  /** How far the pointer has moved the row. */
  way: number;
  height: number;
}

/**
 * Sorts rows of equal height. The user drags a row by its handle, or moves it with the arrow keys. The other rows make
 * room.
 */
export function useSorting(count: number, onMove: (from: number, to: number) => void) {
  const [drag, setDrag] = useState<Drag | null>(null);
  const startY = useRef(0);

  const handleOf = (index: number) => ({
    onPointerDown: (event: PointerEvent<HTMLElement>) => {
      if (event.button !== 0) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      startY.current = event.clientY;
      const height = event.currentTarget.closest('li')?.offsetHeight ?? 1;
      setDrag({ index, target: index, way: 0, height });
    },
    onPointerMove: ({ clientY }: PointerEvent) => {
      if (!drag) return;
      const way = clientY - startY.current;
      const target = Math.min(count - 1, Math.max(0, drag.index + Math.round(way / drag.height)));
      setDrag({ ...drag, way, target });
    },
    onPointerUp: () => {
      if (drag && drag.target !== drag.index) onMove(drag.index, drag.target);
      setDrag(null);
    },
    onPointerCancel: () => setDrag(null),
    onKeyDown: (event: KeyboardEvent) => {
      const step = STEPS[event.key];
      const target = index + (step ?? 0);
      if (!step || target < 0 || target >= count) return;
      event.preventDefault();
      onMove(index, target);
    },
  });

  const rowOf = (index: number) => ({
    'data-dragging': drag?.index === index || undefined,
    style: { translate: `0 ${wayOf(index, drag)}px` },
  });

  return { handleOf, rowOf, isSorting: drag !== null };
}

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

function wayOf(index: number, drag: Drag | null): number {
  if (!drag) return 0;
  if (index === drag.index) return drag.way;
  if (index > drag.index && index <= drag.target) return -drag.height;
  if (index < drag.index && index >= drag.target) return drag.height;
  return 0;
}
