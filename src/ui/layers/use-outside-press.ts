import { type PointerEvent, useRef } from 'react';
import { notePlace } from '../../core/user-acts';

/**
 * Handlers for the area around a dialog or menu. A press there closes the dialog when the finger is released, so that
 * the press does not reach the page below.
 */
export function useOutsidePress(onPress: () => void) {
  const isPressed = useRef(false);
  return {
    onPointerDown: ({ target, currentTarget, clientX, clientY }: PointerEvent) => {
      isPressed.current = target === currentTarget;
      if (!isPressed.current) return;
      // The user goes on with what they see there.
      const [below = null] = document.elementsFromPoint(clientX, clientY).filter((one) => !currentTarget.contains(one));
      notePlace(below);
    },
    onClick: () => {
      if (isPressed.current) onPress();
      isPressed.current = false;
    },
  };
}
