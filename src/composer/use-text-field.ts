import { type RefObject, useEffect, useReducer, useRef, useState } from 'react';
import { replaceText, textIn } from './editor-text';

/** Where the user writes in a text, and what is in sight of it. */
export type TextPlace = Pick<
  HTMLTextAreaElement,
  'value' | 'selectionStart' | 'selectionEnd' | 'selectionDirection' | 'scrollTop'
>;

/** The composer's text. It is stored only in the field, so typing renders nothing else. */
export interface TextField {
  ref: RefObject<HTMLTextAreaElement | null>;
  /** Whether the text has more than spaces. */
  hasText: boolean;
  read: () => string;
  /** Replaces the text. This does not count as a change by the user. */
  write: (text: string) => void;
  /** How often that has happened. */
  writes: number;
  /** Call this after each change of the text. */
  follow: () => void;
  focusAtEnd: () => void;
  /** Null if the field does not have the focus. */
  readPlace: () => TextPlace | null;
  /** Moves the focus to the place that the user had in another field with this text. */
  goOnAt: (place: TextPlace) => void;
}

export function useTextField(): TextField {
  const ref = useRef<HTMLTextAreaElement>(null);
  const lastLength = useRef(0);
  const interruptWord = useComposedWord(ref);
  const [hasText, setHasText] = useState(false);
  const [writes, countWrite] = useReducer((count: number) => count + 1, 0);

  // When the frame gets narrower, the same text needs more lines.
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
    // Even setting the same text would make the browser lay out the page while a chat opens.
    const field = ref.current;
    if (!field || field.value === text) return;
    const afterCaret = document.activeElement === field ? field.value.length - field.selectionEnd : 0;
    const ownLines = `${field.value.slice(0, field.selectionEnd)}\n`;
    const isComposing = interruptWord();
    field.value = text;
    const isContinued = afterCaret === 0 && text.startsWith(ownLines);
    // A text from another device usually comes before the words that the user is writing.
    if (afterCaret > 0) field.setSelectionRange(text.length - afterCaret, text.length - afterCaret);
    // But the word that a phone's keyboard is composing goes on where it stands.
    else if (isComposing && isContinued) field.setSelectionRange(ownLines.length - 1, ownLines.length - 1);
    copyToFrame(field);
    follow();
    // Nobody should send lines that stand out of sight below the own ones.
    if (isContinued) field.scrollTop = field.scrollHeight;
    countWrite();
  };
  const focusAtEnd = () => {
    const field = ref.current;
    field?.focus({ preventScroll: true });
    field?.setSelectionRange(field.value.length, field.value.length);
  };
  const readPlace = () => {
    const field = ref.current;
    if (!field || document.activeElement !== field) return null;
    const { value, selectionStart, selectionEnd, selectionDirection, scrollTop } = field;
    return { value, selectionStart, selectionEnd, selectionDirection, scrollTop };
  };
  const goOnAt = ({ value, selectionStart, selectionEnd, selectionDirection, scrollTop }: TextPlace) => {
    const field = ref.current;
    if (!field) return;
    // Another device may have begun a text, which stands before this one.
    const shift = field.value.length - value.length;
    field.focus({ preventScroll: true });
    field.setSelectionRange(selectionStart + shift, selectionEnd + shift, selectionDirection);
    field.scrollTop = scrollTop;
  };
  return { ref, hasText, read: () => ref.current?.value ?? '', write, writes, follow, focusAtEnd, readPlace, goOnAt };
}

/**
 * With each letter, a phone's keyboard sends the whole word that it is composing. If the text was replaced meanwhile, the
 * browser adds the word to its own first half: "слослово". So here the word takes the place of this half. Returns a function
 * to call before the text is replaced, which tells whether a word is being composed.
 */
function useComposedWord(ref: RefObject<HTMLTextAreaElement | null>): () => boolean {
  const word = useRef('');
  const half = useRef('');
  useEffect(() => {
    const field = ref.current;
    const handleBeforeInput = (event: InputEvent) => {
      const { data, isComposing } = event;
      const begun = half.current;
      half.current = '';
      word.current = (isComposing && data) || '';
      if (!field || !begun || !data?.startsWith(begun)) return;
      const range = { from: field.selectionEnd - begun.length, to: field.selectionEnd };
      if (textIn(field, range) !== begun) return;
      if (isComposing) return field.setSelectionRange(range.from, range.to);
      event.preventDefault();
      replaceText(field, range, data);
    };
    const handleEnd = () => void (word.current = '');
    field?.addEventListener('beforeinput', handleBeforeInput);
    field?.addEventListener('compositionend', handleEnd);
    return () => {
      field?.removeEventListener('beforeinput', handleBeforeInput);
      field?.removeEventListener('compositionend', handleEnd);
    };
  }, [ref]);
  return () => {
    half.current = word.current;
    return word.current !== '';
  };
}

/** The frame is as high as its copy of the text. The field fills the frame. */
function copyToFrame(field: HTMLTextAreaElement): void {
  if (field.parentElement) field.parentElement.dataset.text = field.value.slice(0, FULL_FRAME);
}

/** Most changes do not affect the height. Then the browser lays out only the field and not the messages above it. */
function mayChangeHeight(field: HTMLTextAreaElement, lastLength: number): boolean {
  const isOverfull = field.scrollHeight > field.clientHeight && field.clientHeight < MAX_HEIGHT;
  return isOverfull || (field.value.length < lastLength && field.clientHeight > MIN_HEIGHT);
}

/** A text of this length fills the frame's maximum height. */
const FULL_FRAME = 4000;
/** For texts from this length on, the app's font would slow down typing. */
const LONG_TEXT = 10_000;
/** The same values as in the editor's CSS. */
const MIN_HEIGHT = 42;
const MAX_HEIGHT = 180;
