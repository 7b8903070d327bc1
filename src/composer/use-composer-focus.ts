import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { hasBackHandler } from '../platform/back-handlers';
import { showNativeKeyboard } from '../platform/app-state';
import type { TextField } from './use-text-field';

const TAKE_OVER_MS = 300;
let lostFocusAt = -Infinity;

/** Puts the keyboard at the foot of a chat that was just opened. On a phone that would bring up the one on screen. */
export function useFocusOnOpening(takeFocus: () => void): void {
  const focus = useEffectEvent(() => {
    if (!hasBackHandler()) takeFocus();
  });
  useEffect(() => {
    if (!matchMedia('(pointer: fine)').matches) return;
    // The press that opens a chat has the focus first.
    const timer = setTimeout(focus);
    return () => clearTimeout(timer);
  }, []);
}

/** With its first message a chat gets another id and a new composer, in which the user goes on writing. */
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

/** Lets the user write, or send by Enter, once a recording is over. */
export function useFocusAfterRecording(isRecording: boolean, field: TextField): void {
  const focus = useEffectEvent(() => focusWithKeyboard(field));
  useEffect(() => (isRecording ? () => focus() : undefined), [isRecording]);
}

/** On a phone the focus would bring up the keyboard. */
export function focusWithKeyboard(field: TextField): void {
  if (matchMedia('(pointer: fine)').matches) field.focusAtEnd();
}

/** Lets the user write at once after choosing a message to answer. */
export function useFocusForReply(replyToId: string | undefined, field: TextField): void {
  const focus = useEffectEvent(() => {
    field.focusAtEnd();
    // On phones the focus alone does not bring the keyboard.
    showNativeKeyboard();
  });
  useEffect(() => {
    if (replyToId) focus();
  }, [replyToId]);
}
