import { type RefObject, useEffect, useRef, useState } from 'react';

/** The composer's text. It lives in the field itself: typing draws nothing anew but the field. */
export interface TextField {
  ref: RefObject<HTMLTextAreaElement | null>;
  /** Whether there is more than blanks. */
  hasText: boolean;
  read: () => string;
  /** Puts another text in place of the present one, without that being a change by the user. */
  write: (text: string) => void;
  /** Follows a change that has just been made. */
  follow: () => void;
  focusAtEnd: () => void;
}

export function useTextField(): TextField {
  const ref = useRef<HTMLTextAreaElement>(null);
  const lastLength = useRef(0);
  const [hasText, setHasText] = useState(false);

  // In a narrower frame the same text needs more lines.
  useEffect(() => {
    const field = ref.current;
    if (!field) return;
    const observer = new ResizeObserver(() => copyToFrame(field));
    observer.observe(field);
    return () => observer.disconnect();
  }, []);

  const follow = () => {
    const field = ref.current;
    if (!field) return;
    field.toggleAttribute('data-long', field.value.length > LONG_TEXT);
    if (mayChangeHeight(field, lastLength.current)) copyToFrame(field);
    lastLength.current = field.value.length;
    setHasText(field.value.trim() !== '');
  };
  const write = (text: string) => {
    // Also the same text would lay out the page, in the middle of the opening of a chat.
    if (!ref.current || ref.current.value === text) return;
    ref.current.value = text;
    copyToFrame(ref.current);
    follow();
  };
  const focusAtEnd = () => {
    const field = ref.current;
    field?.focus({ preventScroll: true });
    field?.setSelectionRange(field.value.length, field.value.length);
  };
  return { ref, hasText, read: () => ref.current?.value ?? '', write, follow, focusAtEnd };
}

/** The frame is as high as its copy of the text, and the field fills it. */
function copyToFrame(field: HTMLTextAreaElement): void {
  if (field.parentElement) field.parentElement.dataset.text = field.value.slice(0, FULL_FRAME);
}

/** Most keys change no height. For them the browser lays out the field alone, not the messages above it. */
function mayChangeHeight(field: HTMLTextAreaElement, lastLength: number): boolean {
  const isOverfull = field.scrollHeight > field.clientHeight && field.clientHeight < MAX_HEIGHT;
  return isOverfull || (field.value.length < lastLength && field.clientHeight > MIN_HEIGHT);
}

/** So many characters are higher than the frame can be. */
const FULL_FRAME = 4000;
/** From here on our font, which comes in two files, would make each key wait. */
const LONG_TEXT = 10_000;
/** As in the editor's style module. */
const MIN_HEIGHT = 42;
const MAX_HEIGHT = 180;
