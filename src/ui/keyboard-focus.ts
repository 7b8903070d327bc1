import { hasBackHandler } from '../platform/back-handlers';

const MOVING_KEYS = /^(Tab|Arrow(Up|Down|Left|Right)|Home|End)$/;

let isMoving = false;
let isFromKeyboard = true;
let isBeside = false;

/**
 * Whether the user has moved the focus to its place by keyboard. After a press of the mouse, a control has the focus by
 * chance. What happens in dialogs and menus does not count, because they return the focus to where it was.
 */
export const isFocusFromKeyboard = (): boolean => isFromKeyboard;

/** Whether the last press was in the list or the navigation, and not on the open chat's row. Its words are not meant for it. */
export const isBesideChat = (): boolean => isBeside;

/** To be called when a chat appears: the press that opened it was in the list. */
export const noteChatOpened = (): void => void (isBeside = false);

export function watchFocusKeys(): void {
  const handleKeyDown = ({ key }: KeyboardEvent) => {
    isMoving = MOVING_KEYS.test(key);
  };
  const handlePointerDown = ({ target }: PointerEvent) => {
    isMoving = false;
    isFromKeyboard = false;
    const place = !hasBackHandler() && target instanceof Element && target.closest('.pane, nav');
    if (place) isBeside = !place.matches('.main-pane') && !target.closest('[aria-current=true]');
  };
  const handleFocus = () => {
    if (isMoving && !hasBackHandler()) isFromKeyboard = true;
  };
  document.addEventListener('keydown', handleKeyDown, true);
  document.addEventListener('pointerdown', handlePointerDown, true);
  document.addEventListener('focusin', handleFocus);
}
