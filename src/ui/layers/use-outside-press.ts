import { type MouseEvent, type PointerEvent, useRef } from 'react';
import { goOnBelow } from '../focus/lost-focus';

/**
 * Handlers for the area around a dialog or menu. A press there closes the dialog when the finger is released, so that
 * the press does not reach the page below.
 */
export function useOutsidePress(onPress: () => void) {
  const isPressed = useRef(false);
  return {
    onPointerDown: ({ target, currentTarget }: PointerEvent) => {
      isPressed.current = target === currentTarget;
    },
    onClick: ({ target, currentTarget, nativeEvent }: MouseEvent) => {
      // A right click has no click of its own. The next one may be that of a key, on a control inside.
      if (!isPressed.current || target !== currentTarget) return;
      isPressed.current = false;
      goOnBelow(currentTarget, nativeEvent);
      onPress();
    },
  };
}
