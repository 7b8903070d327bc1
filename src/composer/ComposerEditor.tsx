import {
  type ClipboardEvent,
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  useEffect,
} from 'react';
import { isSwitchOn } from '../core/stores/switches';
import { hapticImpact } from '../platform/browser/haptics';
import { useLongPress } from '../ui/hooks/use-long-press';
import { readFiles } from './attaching/use-file-drop';
import { deleteEmojiBeforeCaret, normalizeLineBreaks, replaceText, selectedRange } from './editor-text';
import type { SuggestionKeys } from './use-composer-autocomplete';
import type { TextField } from './use-text-field';
import styles from './ComposerEditor.module.css';

interface ComposerEditorProps extends KeyActions {
  field: TextField;
  onChange: () => void;
  onSelect: () => void;
  /** Called when the field is pressed or gets the focus. */
  onEnter: () => void;
  onLeave: (event: FocusEvent) => void;
  onOpenFormatBar: () => void;
  /** Called with files that are pasted from the clipboard. */
  onPasteFiles: (files: File[]) => void;
}

interface KeyActions {
  /** The open list of suggestions. It handles keys before the editor. */
  readSuggestionKeys: () => SuggestionKeys | null;
  onSend: () => void;
  onAskHowToSend: () => void;
  onTag: (token: string) => void;
  /** Starts to edit the user's newest message. Returns false when there is none. */
  onEditLast: () => boolean;
}

/** The text field. Markup stays in the text as the user has typed it, and is sent like this. */
export function ComposerEditor({
  field,
  onChange,
  onSelect,
  onEnter,
  onLeave,
  onOpenFormatBar,
  onPasteFiles,
  ...keyActions
}: ComposerEditorProps) {
  const { handlers } = useLongPress(() => {
    hapticImpact('light');
    onOpenFormatBar();
  });
  useWholeEmojis(field.ref);
  const handleContextMenu = (event: MouseEvent) => {
    event.preventDefault();
    onOpenFormatBar();
  };

  const handlePaste = (event: ClipboardEvent<HTMLTextAreaElement>) => {
    const files = readFiles(event.clipboardData);
    if (files.length === 0) return;
    event.preventDefault();
    const text = normalizeLineBreaks(event.clipboardData.getData('text/plain'));
    if (text) replaceText(event.currentTarget, selectedRange(event.currentTarget), text);
    onPasteFiles(files);
  };

  return (
    <div className={styles.frame}>
      <textarea
        {...handlers}
        ref={field.ref}
        rows={1}
        placeholder="Сообщение"
        aria-label="Сообщение"
        onInput={onChange}
        onSelect={onSelect}
        onFocus={onEnter}
        onBlur={onLeave}
        onPointerDown={(event) => {
          onEnter();
          // A mouse press that is held selects text, so it must not open the menu.
          if (event.pointerType === 'touch') handlers.onPointerDown(event);
        }}
        onContextMenu={handleContextMenu}
        onPaste={handlePaste}
        onKeyDown={(event) => {
          if (handleKeyDown(event, keyActions)) event.preventDefault();
        }}
      />
    </div>
  );
}

/**
 * Deletes an emoji as a whole. On-screen keyboards report only the change and no key, so this listens to the change.
 */
function useWholeEmojis(field: RefObject<HTMLTextAreaElement | null>): void {
  useEffect(() => {
    const editor = field.current;
    const handleBeforeInput = (event: InputEvent) => {
      if (!editor || event.inputType !== 'deleteContentBackward' || event.isComposing) return;
      if (deleteEmojiBeforeCaret(editor)) event.preventDefault();
    };
    editor?.addEventListener('beforeinput', handleBeforeInput);
    return () => editor?.removeEventListener('beforeinput', handleBeforeInput);
  }, [field]);
}

/** Returns whether the key was used. The field handles all other keys. */
function handleKeyDown(event: KeyboardEvent<HTMLTextAreaElement>, actions: KeyActions): boolean {
  const { key, currentTarget: editor } = event;
  const hasCommand = event.ctrlKey || event.metaKey;
  // The key belongs to a word that an input method is composing. For the last key, Safari reports this only by its
  // code.
  if (event.nativeEvent.isComposing || event.keyCode === IME_KEY_CODE) return false;
  if (takeSuggestionKey(key, actions.readSuggestionKeys())) return true;
  if (key === 'ArrowUp') return !editor.value && isSwitchOn('upToEdit') && actions.onEditLast();
  if (key === 'Enter') return handleEnter(event, hasCommand, actions);

  const token = hasCommand ? FORMAT_KEYS.get(key) : undefined;
  if (token) actions.onTag(token);
  return token !== undefined;
}

/** Returns whether an open list has used the key. */
function takeSuggestionKey(key: string, list: SuggestionKeys | null): boolean {
  if (key === 'ArrowDown') return list?.move(1) ?? false;
  if (key === 'ArrowUp') return list?.move(-1) ?? false;
  return (key === 'Tab' || key === 'Enter') && (list?.select() ?? false);
}

/** Enter sends the message if the user's settings say so and the device has a real keyboard. */
function handleEnter(
  { shiftKey, repeat }: KeyboardEvent,
  hasCommand: boolean,
  { onSend, onAskHowToSend }: KeyActions,
): boolean {
  if (hasCommand) {
    onAskHowToSend();
    return true;
  }
  if (shiftKey || !isSwitchOn('sendByEnter') || matchMedia('(pointer: coarse)').matches) return false;
  // A key that is held was meant for one message.
  if (!repeat) onSend();
  return true;
}

const IME_KEY_CODE = 229;

/** The letters of the shortcuts in both keyboard layouts. */
const FORMAT_KEYS = new Map([
  ['b', '**'],
  ['и', '**'],
  ['i', '_'],
  ['ш', '_'],
  ['u', '__'],
  ['г', '__'],
  ['`', '```'],
  ['ё', '```'],
]);
