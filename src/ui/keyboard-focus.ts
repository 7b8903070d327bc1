import { hasBackHandler } from '../platform/back-handlers';

const MOVING_KEYS = /^(Tab|Arrow(Up|Down|Left|Right)|Home|End)$/;

let isMoving = false;
let isFromKeyboard = true;

/**
 * Whether the user has moved the focus to its place by keyboard. After a press of the mouse, a control has the focus by
 * chance. What happens in dialogs and menus does not count, because they return the focus to where it was.
 */
export const isFocusFromKeyboard = (): boolean => isFromKeyboard;

export function watchFocusKeys(): void {
  const handleKeyDown = ({ key }: KeyboardEvent) => {
    isMoving = MOVING_KEYS.test(key);
  };
  const handlePointerDown = () => {
    isMoving = false;
    isFromKeyboard = false;
  };
  const handleFocus = () => {
    if (isMoving && !hasBackHandler()) isFromKeyboard = true;
  };
  document.addEventListener('keydown', handleKeyDown, true);
  document.addEventListener('pointerdown', handlePointerDown, true);
  document.addEventListener('focusin', handleFocus);
}
