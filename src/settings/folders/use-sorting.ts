import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';

interface Drag {
  id: string;
  /** How far the pointer has moved the row. */
  way: number;
  height: number;
}

/**
 * Sorts rows of equal height. The user drags a row by its handle, or moves it with the arrow keys. The other rows make
 * room. `onSort` gets the ids in their new order.
 */
export function useSorting(ids: readonly string[], onSort: (ids: string[]) => void) {
  const [drag, setDrag] = useState<Drag | null>(null);
  const startY = useRef(0);

  // Another device may move or delete rows during the drag.
  const from = drag ? ids.indexOf(drag.id) : -1;
  const target =
    drag && from >= 0 ? Math.min(ids.length - 1, Math.max(0, from + Math.round(drag.way / drag.height))) : from;

  const move = (id: string, place: number) => {
    const sorted = ids.filter((other) => other !== id);
    sorted.splice(place, 0, id);
    onSort(sorted);
  };

  const handleOf = (id: string) => ({
    onPointerDown: (event: PointerEvent<HTMLElement>) => {
      if (event.button !== 0) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      startY.current = event.clientY;
      const height = event.currentTarget.closest('li')?.offsetHeight ?? 1;
      setDrag({ id, way: 0, height });
    },
    onPointerMove: ({ clientY }: PointerEvent) => {
      if (drag) setDrag({ ...drag, way: clientY - startY.current });
    },
    onPointerUp: () => {
      if (drag && target !== from) move(drag.id, target);
      setDrag(null);
    },
    onPointerCancel: () => setDrag(null),
    onKeyDown: (event: KeyboardEvent) => {
      const step = STEPS[event.key];
      const place = ids.indexOf(id) + (step ?? 0);
      if (!step || place < 0 || place >= ids.length) return;
      event.preventDefault();
      move(id, place);
    },
  });

  /** How far a row is moved. The dragged one follows the pointer, and those that it has passed make room. */
  const wayOf = (index: number): number => {
    if (!drag || from < 0) return 0;
    if (index === from) return drag.way;
    if (index > from && index <= target) return -drag.height;
    if (index < from && index >= target) return drag.height;
    return 0;
  };
  const rowOf = (id: string) => ({
    'data-dragging': drag?.id === id || undefined,
    style: { translate: `0 ${wayOf(ids.indexOf(id))}px` },
  });

  return { handleOf, rowOf, isSorting: from >= 0 };
}

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };
