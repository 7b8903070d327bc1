import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type TouchEvent,
  useEffect,
  useRef,
  useState,
} from 'react';
import { isByPointer } from '../../core/is-by-pointer';
import { isRecent } from '../../core/is-recent';
import type { Message } from '../../core/records/message';
import { spendPress } from '../../core/user-acts';
import { hapticImpact } from '../../platform/browser/haptics';
import {
  hasOwnTap,
  hasTextSelection,
  isInteractiveTarget,
  isSelectableTextTarget,
  isSideScrollTarget,
} from './gesture-targets';
import type { RowActions } from './row-actions';

const SELECT_PRESS_MS = 430;
/** A press on the text of a selected message selects text after this time. */
const TEXT_PRESS_MS = 360;
const DOUBLE_TAP_MS = 280;
const TAP_MENU_DELAY_MS = 340;
const MOVE_PX = 8;
export const REPLY_SWIPE_PX = 45;
const MAX_SWIPE_PX = 80;

interface BubbleGestureOptions {
  msg: Message;
  selected: boolean;
  selectMode: boolean;
  actions: RowActions;
}

/** Handles presses, long presses, double taps and clicks, swipes and right clicks on a message. */
export function useBubbleGestures({ msg, selected, selectMode, actions }: BubbleGestureOptions) {
  const { onContext, onSelect } = actions;
  const [swipeOffset, setSwipeOffset] = useState(0);
  const [isHovered, setIsHovered] = useState(false);
  const timers = useRef<{ press?: number; menu?: number }>({});
  const press = useRef({ x: 0, y: 0, isHere: false, lastTapAt: 0, ownTapAt: 0 });
  const touch = useRef({ x: 0, y: 0, offset: 0, direction: '', hasMoved: false, isBlocked: false, isTaken: false });

  useEffect(() => {
    const running = timers.current;
    return () => {
      clearTimeout(running.press);
      clearTimeout(running.menu);
    };
  }, []);

  /** For a press that has acted. Its end is not meant for this message either. */
  const spend = () => {
    press.current.isHere = false;
    spendPress();
  };

  const openMenu = (x: number, y: number) => {
    onContext?.(msg, x, y);
    window.getSelection()?.removeAllRanges();
  };

  /** Whether a long press or a right click is for the browser. In a message that can only be read, it marks the text. */
  const isForBrowser = (target: EventTarget | null) =>
    isInteractiveTarget(target) || (!onSelect && isSelectableTextTarget(target));

  /** Runs in the capture phase, because sliders inside stop the event. The click after it still arrives here. */
  const handlePointerDownCapture = () => {
    press.current.isHere = true;
  };

  const handleBubblePointerDown = (event: PointerEvent) => {
    const { target, pointerType, clientX, clientY } = event;
    Object.assign(press.current, { x: clientX, y: clientY });
    if (pointerType !== 'touch' || isForBrowser(target)) return;
    clearTimeout(timers.current.press);
    const isText = isSelectableTextTarget(target);
    if (selectMode) {
      if (!selected || !isText) return;
      timers.current.press = window.setTimeout(() => {
        spend();
        hapticImpact('light');
      }, TEXT_PRESS_MS);
      return;
    }
    timers.current.press = window.setTimeout(() => {
      if (isText && hasTextSelection()) return;
      spend();
      onSelect?.(msg.id);
      hapticImpact('medium');
    }, SELECT_PRESS_MS);
  };

  const handlePointerUp = ({ target, pointerType, button, clientX, clientY }: PointerEvent) => {
    clearTimeout(timers.current.press);
    if (!press.current.isHere || button !== 0 || (pointerType === 'touch' && touch.current.hasMoved)) return;
    // With the mouse, dragging selects text.
    const isDrag = Math.hypot(clientX - press.current.x, clientY - press.current.y) > MOVE_PX;
    const isOwnTap = hasOwnTap(target);
    if (isOwnTap) press.current.ownTapAt = Date.now();
    if (selectMode || isDrag || isOwnTap) {
      clearTimeout(timers.current.menu);
      press.current.lastTapAt = 0;
      return;
    }
    const isSecondTap = isRecent(press.current.lastTapAt, DOUBLE_TAP_MS);
    const react = isSecondTap && actions.doubleTapActionOf?.(msg);
    if (!react) {
      press.current.lastTapAt = Date.now();
      return;
    }
    clearTimeout(timers.current.menu);
    press.current.lastTapAt = 0;
    spend();
    react();
    // A double click also selects the word under the pointer.
    window.getSelection()?.removeAllRanges();
    hapticImpact('light');
  };

  /** The page is scrolling, or the system has taken over the touch. So this was not a tap. */
  const handlePointerCancel = () => {
    clearTimeout(timers.current.press);
    press.current.lastTapAt = 0;
  };

  /** Runs in the capture phase, before the buttons, links and pictures of the message get the click. */
  const handleClickCapture = (event: MouseEvent) => {
    const isInMenu = !event.currentTarget.contains(event.target as Node);
    if (isInMenu) return;
    // Until the finger is lifted, another message can come to lie under it. It ignores the click.
    const { isHere } = press.current;
    press.current.isHere = false;
    if (isByPointer(event) && !isHere) {
      event.preventDefault();
      event.stopPropagation();
    } else if (selectMode && onSelect) {
      event.stopPropagation();
      if (hasTextSelection()) return;
      event.preventDefault();
      onSelect(msg.id);
    }
  };

  const handleClick = (event: MouseEvent) => {
    if (hasOwnTap(event.target) || !hasCoarsePointer()) return;
    if (touch.current.hasMoved && isByPointer(event)) {
      touch.current.hasMoved = false;
      return;
    }
    const { ownTapAt } = press.current;
    const { x, y } = isByPointer(event) ? press.current : placeIn(event.currentTarget);
    // This is the second press of a double press. The button that it was meant for has changed or disappeared.
    if (isRecent(ownTapAt, DOUBLE_TAP_MS)) return;
    clearTimeout(timers.current.menu);
    const isSecondTapAwaited = actions.doubleTapActionOf?.(msg) !== undefined;
    if (isSecondTapAwaited) timers.current.menu = window.setTimeout(() => openMenu(x, y), TAP_MENU_DELAY_MS);
    else openMenu(x, y);
  };

  const handleTouchStart = ({ target, touches }: TouchEvent) => {
    const { clientX = 0, clientY = 0 } = touches[0] ?? {};
    const place = { x: clientX, y: clientY, offset: 0, direction: '', hasMoved: false };
    touch.current = { ...place, isBlocked: isInteractiveTarget(target), isTaken: isSideScrollTarget(target) };
  };

  const handleTouchMove = ({ touches }: TouchEvent) => {
    const { current } = touch;
    const finger = touches[0];
    if (current.isBlocked || !finger) return;
    const dx = finger.clientX - current.x;
    const dy = finger.clientY - current.y;
    if (Math.abs(dx) > MOVE_PX || Math.abs(dy) > MOVE_PX) {
      current.hasMoved = true;
      clearTimeout(timers.current.press);
    }
    current.direction ||= Math.abs(dx) > Math.abs(dy) ? 'horizontal' : 'vertical';
    if (current.isTaken || current.direction === 'vertical' || !actions.swipeActionOf?.(msg)) return;
    const offset = Math.max(-MAX_SWIPE_PX, Math.min(MAX_SWIPE_PX, dx));
    if (isReplySwipe(offset) && !isReplySwipe(current.offset)) hapticImpact('light');
    current.offset = offset;
    setSwipeOffset(offset);
  };

  const endSwipe = () => {
    touch.current.isBlocked = false;
    touch.current.offset = 0;
    touch.current.direction = '';
    setSwipeOffset(0);
  };

  const handleTouchEnd = () => {
    if (!touch.current.isBlocked && isReplySwipe(touch.current.offset)) {
      actions.swipeActionOf?.(msg)?.();
      hapticImpact('medium');
    }
    endSwipe();
  };

  const handleContextMenu = (event: MouseEvent) => {
    if (selectMode || isForBrowser(event.target)) return;
    event.preventDefault();
    event.stopPropagation();
    openMenu(event.clientX, event.clientY);
  };

  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget) return;
    const isMenuKey = event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey);
    const isSelectKey = selectMode && (event.key === ' ' || event.key === 'Enter');
    if (!isMenuKey && !isSelectKey) return;
    event.preventDefault();
    event.stopPropagation();
    if (isSelectKey) return onSelect?.(msg.id);
    const { x, y } = placeIn(event.currentTarget);
    onContext?.(msg, x, y);
  };

  const handleBlur = ({ relatedTarget, currentTarget }: FocusEvent) => {
    const hasLeft = relatedTarget instanceof Node && !currentTarget.contains(relatedTarget);
    if (hasLeft && !currentTarget.matches(':hover')) setIsHovered(false);
  };

  return {
    swipeOffset,
    isHovered,
    gestures: {
      onPointerDownCapture: handlePointerDownCapture,
      onPointerDown: handleBubblePointerDown,
      onPointerUp: handlePointerUp,
      onPointerCancel: handlePointerCancel,
      onClickCapture: handleClickCapture,
      onClick: handleClick,
      onTouchStart: handleTouchStart,
      onTouchMove: handleTouchMove,
      onTouchEnd: handleTouchEnd,
      onTouchCancel: endSwipe,
      onContextMenu: handleContextMenu,
      onKeyDown: handleKeyDown,
      onMouseEnter: () => setIsHovered(true),
      onMouseLeave: () => setIsHovered(false),
      onFocus: () => setIsHovered(true),
      onBlur: handleBlur,
    },
  };
}

const isReplySwipe = (offset: number): boolean => Math.abs(offset) >= REPLY_SWIPE_PX;

/** The place for a menu that no pointer has opened. */
function placeIn(message: Element): { x: number; y: number } {
  const { left, top, width } = message.getBoundingClientRect();
  return { x: left + Math.min(48, width / 2), y: top + 24 };
}

/** Whether a touch screen is the main input of this device. */
export const hasCoarsePointer = (): boolean => window.matchMedia('(pointer: coarse)').matches;
