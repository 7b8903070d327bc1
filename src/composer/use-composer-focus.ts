import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { hasBackHandler } from '../platform/back-handlers';
import { showNativeKeyboard } from '../platform/app-state';
import { focusTitle, isFocusLost } from '../ui/hooks/use-page-focus';
import type { TextField } from './use-text-field';

const TAKE_OVER_MS = 300;
let lostFocusAt = -Infinity;

/**
 * Moves the focus to the composer of a newly opened chat. On a phone, the keyboard would open, so the chat's name gets
 * the focus there.
 */
export function useFocusOnOpening(takeFocus: () => void): void {
  const focus = useEffectEvent(() => {
    const pane = document.querySelector<HTMLElement>('.main-pane');
    if (hasTouchScreen()) {
      if (pane && isFocusLost()) focusTitle(pane);
    } else if (!hasBackHandler()) takeFocus();
  });
  useEffect(() => {
    // The press that opens a chat sets the focus first.
    const timer = setTimeout(focus);
    return () => clearTimeout(timer);
  }, []);
}

/**
 * The first message gives a chat another id and a new composer. This composer takes over the focus, so that the user
 * can go on writing.
 */
export function useKeptFocus(field: TextField): void {
  const takeOver = useEffectEvent(() => {
    if (performance.now() - lostFocusAt < TAKE_OVER_MS) field.focusAtEnd();
  });
  const letGo = useEffectEvent(() => {
    if (document.activeElement === field.ref.current) lostFocusAt = performance.now();
  });
  useLayoutEffect(() => {
    takeOver();
    return () => letGo();
  }, []);
}

/** After a recording, the user can write or send by Enter. */
export function useFocusAfterRecording(isRecording: boolean, field: TextField): void {
  const focus = useEffectEvent(() => focusWithKeyboard(field));
  useEffect(() => (isRecording ? () => focus() : undefined), [isRecording]);
}

/** Sets the focus only on devices with a real keyboard. On a phone, the on-screen keyboard would open. */
export function focusWithKeyboard(field: TextField): void {
  if (!hasTouchScreen()) field.focusAtEnd();
}

/** A computer without a mouse has no pointer at all. */
const hasTouchScreen = (): boolean => matchMedia('(pointer: coarse)').matches;

/** After choosing a message to answer, the user can write at once. */
export function useFocusForReply(replyToId: string | undefined, field: TextField): void {
  const focus = useEffectEvent(() => {
    field.focusAtEnd();
    // On phones, the focus alone does not open the keyboard.
    showNativeKeyboard();
  });
  useEffect(() => {
    if (replyToId) focus();
  }, [replyToId]);
}
