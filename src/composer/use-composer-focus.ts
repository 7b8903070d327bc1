import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { isPlaceholderId } from '../core/records/chat-id';
import { hasBackHandler } from '../platform/back-handlers';
import { showNativeKeyboard } from '../platform/app-state';
import type { TextField } from './use-text-field';

const TAKE_OVER_MS = 300;
let lostFocusAt = -Infinity;

/** Moves the focus to the composer of a newly opened chat. Phones are left out, because their keyboard would open. */
export function useFocusOnOpening(takeFocus: () => void): void {
  const focus = useEffectEvent(() => {
    if (!hasBackHandler()) takeFocus();
  });
  useEffect(() => {
    if (!matchMedia('(pointer: fine)').matches) return;
    // Setting the focus makes the browser lay out the page, so the chat is painted first.
    let timer: ReturnType<typeof setTimeout> | undefined;
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(focus);
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, []);
}

/**
 * The first message gives a chat another id and a new composer. This composer takes over the focus at once, so that the
 * user can go on writing.
 */
export function useKeptFocus(chatId: string, field: TextField): void {
  const takeOver = useEffectEvent(() => {
    if (performance.now() - lostFocusAt < TAKE_OVER_MS) field.focusAtEnd();
  });
  const letGo = useEffectEvent(() => {
    if (isPlaceholderId(chatId) && document.activeElement === field.ref.current) lostFocusAt = performance.now();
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
  if (matchMedia('(pointer: fine)').matches) field.focusAtEnd();
}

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
