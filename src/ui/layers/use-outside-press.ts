import { type PointerEvent, useRef } from 'react';

/**
 * Handlers for the area around a dialog or menu. A press there closes the dialog when the finger is released, so that
 * the press does not reach the page below.
 */
export function useOutsidePress(onPress: () => void) {
  const isPressed = useRef(false);
  return {
    onPointerDown: (event: PointerEvent) => {
      isPressed.current = event.target === event.currentTarget;
    },
    onClick: () => {
      if (isPressed.current) onPress();
      isPressed.current = false;
    },
  };
}
