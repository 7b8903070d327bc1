/*
 * Starts a timer when the main button or a finger goes down, and calls `onLongPress` with the
 * starting point unless a release, a cancelled pointer or a larger move clears it first.
 */
import { type PointerEvent, useEffect, useRef } from 'react';

const HOLD_MS = 520;
const MAX_SHIFT = 12;

interface Press {
  x: number;
  y: number;
  timer: ReturnType<typeof setTimeout>;
}

/** Pointer handlers that detect a long press. */
export function useLongPress(onLongPress: (x: number, y: number) => void, holdMs = HOLD_MS) {
  const press = useRef<Press>(null);
  const cancel = () => {
    clearTimeout(press.current?.timer);
    press.current = null;
  };
  useEffect(() => cancel, []);

  return {
    cancel,
    handlers: {
      onPointerDown: ({ clientX: x, clientY: y, button }: PointerEvent) => {
        cancel();
        if (button !== 0) return;
        const timer = setTimeout(() => {
          press.current = null;
          onLongPress(x, y);
        }, holdMs);
        press.current = { x, y, timer };
      },
      onPointerMove: ({ clientX, clientY }: PointerEvent) => {
        if (!press.current) return;
        const { x, y } = press.current;
        // Each axis counts alone: from (100, 100), a move to (112, 112) keeps the press, and one
        // to (113, 100) ends it.
        if (Math.abs(clientX - x) > MAX_SHIFT || Math.abs(clientY - y) > MAX_SHIFT) cancel();
      },
      onPointerUp: cancel,
      onPointerCancel: cancel,
    },
  };
}
