import { type PointerEvent, useRef } from 'react';

/**
 * Handlers for the ground around a dialog or menu: a press that begins on the ground itself closes.
 *
 * On the release, so that the press does not reach what lies below. The finger that opened the dialog by a long
 * press may still be down then: its release closes nothing.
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
