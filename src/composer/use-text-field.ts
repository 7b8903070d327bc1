import { type RefObject, useRef, useState } from 'react';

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
  const [hasText, setHasText] = useState(false);

  const follow = () => {
    const field = ref.current;
    if (!field) return;
    // The frame around the field grows with a copy of its text.
    if (field.parentElement) field.parentElement.dataset.text = field.value;
    setHasText(field.value.trim() !== '');
  };
  const write = (text: string) => {
    if (!ref.current) return;
    ref.current.value = text;
    follow();
  };
  const focusAtEnd = () => {
    const field = ref.current;
    field?.focus({ preventScroll: true });
    field?.setSelectionRange(field.value.length, field.value.length);
  };
  return { ref, hasText, read: () => ref.current?.value ?? '', write, follow, focusAtEnd };
}
