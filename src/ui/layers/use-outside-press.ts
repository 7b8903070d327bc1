import { type PointerEvent, useRef } from 'react';

/**
 * Handlers for the ground around a dialog or menu: a press that begins on the ground itself closes, on its release,
 * so that it does not reach what lies below.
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
