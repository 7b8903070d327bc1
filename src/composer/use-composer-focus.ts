/**
 * Where the keys go in the open chat:
 *
 * 1. They belong to what has the focus. A letter goes to the message, unless another field has the focus.
 * 2. Neither a space in the words nor Enter after them presses again what was pressed by mouse. They belong to the message,
 *    too. Only whoever has answered a dialog by Enter may still mean that, and sends nothing by pressing it again.
 * 3. Whatever leads to a chat also leads to its message field, even if the chat was open already.
 * 4. Outside the chat, and while something opens, the message gets no keys.
 */

import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { arePanesCovered } from '../calls/panes-in-sight';
import { areKeysForOpening } from '../core/opening';
import type { Chat } from '../core/records/chat';
import { placeholderOf } from '../core/records/chat-id';
import type { Message } from '../core/records/message';
import { messageClientKey } from '../core/stores/message-merge';
import { wasEnterLast } from '../core/user-acts';
import { hasBackHandler } from '../platform/browser/back-handlers';
import { showNativeKeyboard } from '../platform/browser/app-state';
import { goOnAfterwards, isFocusFromMouse, isFocusLost, originOf, titleOf } from '../ui/focus/lost-focus';
import { isWriting } from '../ui/is-writing';
import { ignoreSecondEnter } from '../ui/second-press';
import { noteWayToWriting } from './return-to-writing';
import type { TextField, TextPlace } from './use-text-field';

/**
 * Moves the focus to the composer of a newly opened chat. On a phone, the keyboard would open, so the chat's name gets
 * the focus there. `goesOn` says whether the chat was open before this composer.
 */
export function useFocusOnOpening(
  place: RefObject<HTMLElement | null>,
  takeFocus: (isAgain: boolean) => void = () => place.current?.focus({ preventScroll: true }),
  goesOn = () => false,
): void {
  const focus = useEffectEvent((isAgain: boolean) => {
    const pane = document.querySelector<HTMLElement>('.main-pane');
    if (hasTouchScreen()) {
      if (pane && isFocusLost()) titleOf(pane).focus({ preventScroll: true });
    } else if (!hasBackHandler()) takeFocus(isAgain);
    else if (place.current) goOnAfterwards(place.current);
  });
  const isOpening = useEffectEvent(() => !goesOn());
  useLayoutEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const lead = () => {
      // Keys may already be waiting.
      focus(false);
      // The press that leads here may still move the focus, or close a dialog.
      clearTimeout(timer);
      timer = setTimeout(focus, 0, true);
    };
    if (isOpening()) lead();
    const forgetWay = noteWayToWriting(lead);
    return () => {
      clearTimeout(timer);
      forgetWay();
    };
  }, []);
}

/** The composer that disappears in this moment, and where the user was writing in it. */
let former: { chatId: string; place: TextPlace | null } | null = null;

/** Where the user has left the middle of a text. */
const leftPlaces = new Map<string, TextPlace>();

/** The same for a composer. The first message gives a chat another id and a new composer, which goes on like the old one. */
export function useComposerFocus(chat: Chat, placeId: string, field: TextField): void {
  const takeFocus = (isAgain: boolean) => {
    const left = leftPlaces.get(placeId);
    leftPlaces.delete(placeId);
    if (isAgain) field.ref.current?.focus({ preventScroll: true });
    else if (left?.value === field.read()) field.goOnAt(left);
    else field.focusAtEnd();
    if (field.ref.current) ignoreSecondEnter(field.ref.current);
  };
  useFocusOnOpening(field.ref, takeFocus, () => {
    if (!former || former.chatId !== placeholderOf(chat)) return false;
    // On a phone, the keyboard stays only if the focus moves at once.
    if (former.place) field.goOnAt(former.place);
    return true;
  });
  const leave = useEffectEvent(() => {
    former = { chatId: chat.id, place: field.readPlace() };
    // The next composer appears in the same change of the page.
    queueMicrotask(() => (former = null));
    if (!field.ref.current) return;
    const { value, selectionEnd, scrollTop } = field.ref.current;
    // Typing would replace a selection, which may only have been copied.
    const place = { value, selectionStart: selectionEnd, selectionEnd, selectionDirection: 'none', scrollTop } as const;
    if (selectionEnd < value.length) leftPlaces.set(placeId, place);
    else leftPlaces.delete(placeId);
  });
  useLayoutEffect(() => () => leave(), []);
}

/**
 * Moves the focus to the message with the first letter, or with Enter if there is something to send. The browser then writes
 * the letter there.
 */
export function useTypedWords({ ref }: TextField, canSend: boolean): void {
  const hasUseForEnter = useEffectEvent(() => canSend);
  useLayoutEffect(() => {
    const pane = ref.current?.closest<HTMLElement>('.main-pane');
    const handleKeyDown = (event: KeyboardEvent) => {
      const field = ref.current;
      const focused = document.activeElement;
      const isEnter = event.key === 'Enter';
      if (!field || event.defaultPrevented || !(isEnter || isWriting(event)) || focused?.matches(WRITTEN_INTO)) return;
      // A profile or a search may be open beside the messages. Only what is pressed inside keeps the keys.
      if (hasBackHandler() && originOf({ control: focused }) !== undefined) return;
      if (!pane?.contains(focused)) {
        // Nobody gets these words. A space in them would press the button again.
        if (!isEnter && isFocusFromMouse() && focused?.matches('button:not([data-plays])'))
          (focused as HTMLElement).blur();
        return;
      }
      if (areKeysForOpening()) {
        // Neither a space nor Enter may press again what still opens.
        if (isFocusFromMouse()) pane.focus({ preventScroll: true });
        return;
      }
      if (event.key === ' ' && hasOwnSpace(field.value)) return;
      if (isEnter && (wasEnterLast() || !isFocusFromMouse() || !hasUseForEnter())) return;
      // Typing would replace a selected text.
      if (field.selectionStart !== field.selectionEnd) field.setSelectionRange(field.selectionEnd, field.selectionEnd);
      field.focus({ preventScroll: true });
      // The browser would only begin a new line. Whether Enter sends, the field decides.
      const isInField = document.activeElement === field;
      if (isEnter && isInField && !field.dispatchEvent(new KeyboardEvent(event.type, event))) event.preventDefault();
    };
    // A quick key may come before the focus has returned to the chat. Then only the document hears it.
    document.addEventListener('keydown', handleKeyDown);
    return () => document.removeEventListener('keydown', handleKeyDown);
  }, [ref]);
}

/** Controls that were chosen by keyboard and players have a use for the space. Between the messages, it scrolls. */
function hasOwnSpace(written: string): boolean {
  const focused = document.activeElement;
  if (!isFocusFromMouse() || focused?.matches('[data-plays]')) return true;
  return !(written || focused?.matches('button'));
}

const WRITTEN_INTO =
  'textarea, select, iframe, [contenteditable=""], [contenteditable="true"], input:not([type=range], [type=checkbox], [type=radio], [type=file])';

/** After a recording, the user can write or send by Enter. If a call has ended it, only after the call. */
export function useFocusAfterRecording(isRecording: boolean, field: TextField): void {
  const focus = useEffectEvent(() => {
    if (!arePanesCovered()) focusWithKeyboard(field);
    else if (field.ref.current && !hasTouchScreen()) goOnAfterwards(field.ref.current);
  });
  useEffect(() => (isRecording ? () => focus() : undefined), [isRecording]);
}

/** Sets the focus only on devices with a real keyboard. On a phone, the on-screen keyboard would open. */
export function focusWithKeyboard(field: TextField): void {
  if (!hasTouchScreen()) field.focusAtEnd();
}

/** A computer without a mouse has no pointer at all. */
const hasTouchScreen = (): boolean => matchMedia('(pointer: coarse)').matches;

/** After choosing a message to answer, the user can write at once. That it arrives later is no new choice. */
export function useFocusForReply(answered: Message | null | undefined, field: TextField): void {
  const chosen = answered && (messageClientKey(answered) ?? answered.id);
  const focus = useEffectEvent(() => {
    field.focusAtEnd();
    // On phones, the focus alone does not open the keyboard.
    showNativeKeyboard();
  });
  useEffect(() => {
    if (chosen) focus();
  }, [chosen]);
}
