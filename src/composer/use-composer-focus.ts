import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { areKeysForOpening } from '../core/opening';
import { isFocusFromKeyboard, isInChat, notePlace } from '../core/user-acts';
import { hasBackHandler } from '../platform/browser/back-handlers';
import { showNativeKeyboard } from '../platform/browser/app-state';
import { isFocusLost, titleOf } from '../ui/focus/lost-focus';
import type { TextField } from './use-text-field';

const TAKE_OVER_MS = 300;
let lostFocusAt = -Infinity;

let focusWritingPlace: (() => void) | null = null;

/** Leads to the composer of the open chat, or to the notice in its place. */
export const returnToWriting = (): void => focusWritingPlace?.();

/**
 * Moves the focus to the composer of a newly opened chat. On a phone, the keyboard would open, so the chat's name gets
 * the focus there.
 */
export function useFocusOnOpening(takeFocus: () => void): void {
  const focus = useEffectEvent(() => {
    const pane = document.querySelector<HTMLElement>('.main-pane');
    if (hasTouchScreen()) {
      if (pane && isFocusLost()) titleOf(pane).focus({ preventScroll: true });
    } else if (!hasBackHandler()) takeFocus();
  });
  useEffect(() => {
    // The press that opens a chat sets the focus first.
    const timer = setTimeout(focus);
    const lead = () => focus();
    focusWritingPlace = lead;
    return () => {
      clearTimeout(timer);
      if (focusWritingPlace === lead) focusWritingPlace = null;
    };
  }, []);
}

/**
 * What the user types belongs to the message. After a press of the mouse, some button of the chat would get the words,
 * and a space would press it again.
 */
export function useTypedWords({ ref }: TextField): void {
  // Keys may already be waiting when a chat appears.
  useLayoutEffect(() => {
    notePlace(ref.current);
    const handleKeyDown = (event: KeyboardEvent) => {
      const field = ref.current;
      if (!field || event.defaultPrevented || !isWriting(event)) return;
      if (!areKeysForMessage()) return keepFromPressed(event);
      if (event.key === ' ' && hasOwnSpace(field.value)) return;
      // Typing would replace a selected text.
      if (field.selectionStart !== field.selectionEnd) field.setSelectionRange(field.selectionEnd, field.selectionEnd);
      field.focus({ preventScroll: true });
    };
    // The browser writes the letter into the field that has the focus after this event.
    window.addEventListener('keydown', handleKeyDown);
    return () => window.removeEventListener('keydown', handleKeyDown);
  }, [ref]);
}

/** Whether a key writes a letter, or begins one: an accent, or a word of an input method. Pasting writes, too. */
function isWriting(event: KeyboardEvent): boolean {
  const isShortcut = (event.ctrlKey || event.metaKey) && !event.getModifierState('AltGraph');
  if (isShortcut) return event.code === 'KeyV' && !event.altKey;
  return [...event.key].length === 1 || event.key === 'Dead' || event.key === 'Process';
}

/** Whether the user is in the chat, and neither in another field nor on a control that was chosen by keyboard. */
function areKeysForMessage(): boolean {
  if (!isInChat() || areKeysForOpening() || hasBackHandler()) return false;
  return !document.activeElement?.matches(WRITTEN_INTO) && (!isFocusFromKeyboard() || isFocusLost());
}

/** When nobody gets the words, what was pressed gets none either. A space would press it again, and so would Enter. */
function keepFromPressed(event: KeyboardEvent): void {
  if ((isInChat() && !areKeysForOpening()) || isFocusFromKeyboard() || hasBackHandler()) return;
  const pressed = document.activeElement;
  if (!(pressed instanceof HTMLElement) || !pressed.matches('button:not([data-plays]), [role=group]')) return;
  pressed.blur();
  if (event.key === ' ') event.preventDefault();
}

/** Space pauses a recording that was started by mouse. Between the messages, it scrolls until the user writes one. */
function hasOwnSpace(written: string): boolean {
  const focused = document.activeElement;
  return focused?.matches('[data-plays]') || !(written || focused?.matches('button'));
}

const WRITTEN_INTO =
  'textarea, select, iframe, [contenteditable=""], [contenteditable="true"], input:not([type=range], [type=checkbox], [type=radio], [type=file])';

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
