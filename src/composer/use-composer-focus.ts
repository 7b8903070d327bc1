import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { showNativeKeyboard } from '../platform/app-state';
import type { TextField } from './use-text-field';

const TAKE_OVER_MS = 300;
let lostFocusAt = -Infinity;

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
