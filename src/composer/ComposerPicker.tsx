import { type KeyboardEvent, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { isKeyboardInUse } from '../core/user-acts';
import { hasBackHandler } from '../platform/browser/back-handlers';
import { useStickerPackRequestStore } from '../stickers/pack-request';
import { MessagePicker } from '../stickers/picker/MessagePicker';
import type { Sticker } from '../stickers/sticker-urls';
import { HiddenNews } from '../ui/controls/HiddenNews';
import { nameHeir } from '../ui/focus/lost-focus';
import { useBackHandler } from '../ui/hooks/use-back-handler';
import { useEscapeKey } from '../ui/hooks/use-escape-key';
import { ignoreSecondEnter, shieldFromSecondPress } from '../ui/second-press';
import type { ComposerTools } from './attachments';
import { useComposerMode } from './composer-modes';
import { deleteEmojiBeforeCaret, replaceText, selectedRange } from './editor-text';
import { sendSticker } from './special-messages';
import { keyboardHeight } from './use-composer-picker';
import type { TextField } from './use-text-field';

/** The picker for emoji and stickers. Emoji are inserted at the cursor, and stickers are sent at once. */
export function ComposerPicker({ onClose, ...tools }: ComposerTools & { onClose: () => void }) {
  const { field, chat, setMode } = tools;
  const request = useStickerPackRequestStore(({ stickerPackRequest }) => stickerPackRequest);
  const mode = useComposerMode(chat.id) === 'stickers' ? 'stickers' : 'emoji';
  const { chosen, insertEmoji, handleKeyDown } = useEmojiKeys(field);
  useEffect(() => () => useStickerPackRequestStore.getState().clearStickerPackRequest(), []);
  // The focused element of the picker disappears, so the text gets the focus. On a phone, this would open the keyboard.
  const closeToType = () => {
    onClose();
    if (!matchMedia('(pointer: coarse)').matches) field.ref.current?.focus({ preventScroll: true });
  };
  // The messages come back to where the picker was.
  useLayoutEffect(() => shieldFromSecondPress, []);
  useBackHandler(onClose, { layer: 'pane' });
  useEscapeKey(() => (hasBackHandler() ? false : closeToType()), { capture: true });
  useOutsidePress(field, onClose);
  useFieldWithoutKeyboard(field);

  const handleClose = () => {
    closeToType();
    if (field.ref.current) ignoreSecondEnter(field.ref.current);
  };
  const handleSticker = (sticker: Sticker) => {
    handleClose();
    sendSticker(tools, sticker);
  };
  return (
    <>
      <HiddenNews>{chosen}</HiddenNews>
      <MessagePicker
        key={request?.requestId}
        mode={mode}
        onMode={setMode}
        onClose={handleClose}
        onInsertEmoji={insertEmoji}
        onKeyDown={handleKeyDown}
        onSendSticker={handleSticker}
        keyboardHeight={keyboardHeight()}
        initialStickerPackId={request?.packId}
      />
    </>
  );
}

/**
 * Inserts emoji at the cursor. Whoever chooses them by keyboard stays there: in the text, a second Enter would send the
 * message. `chosen` is for screen readers.
 */
function useEmojiKeys({ ref }: TextField) {
  const [chosen, setChosen] = useState('');
  const lastKey = useRef('');
  const insertEmoji = (emoji: string) => {
    const editor = ref.current;
    const focused = document.activeElement;
    if (!editor) return;
    replaceText(editor, selectedRange(editor), emoji);
    if (!isKeyboardInUse() || !(focused instanceof HTMLElement)) return;
    focused.focus({ preventScroll: true });
    // The search has closed, but the emoji is now among the recent ones.
    nameHeir(() => document.querySelector(`[data-message-picker] [title="${emoji}"]`));
    // The same emoji again is only news if the text changes.
    setChosen(chosen.startsWith(emoji) ? chosen + emoji : emoji);
  };
  const handleKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const { key, repeat, target } = event;
    const keyBefore = lastKey.current;
    lastKey.current = key;
    // A key that is held was meant for one emoji.
    if (key === 'Enter' && repeat) event.preventDefault();
    if (!ref.current || !(target instanceof HTMLButtonElement)) return;
    // Whoever chooses by Enter writes on with a space, like with a letter. The browser writes it where the focus is now.
    if (key === ' ' && keyBefore === 'Enter') ref.current.focus({ preventScroll: true });
    if (key !== 'Backspace') return;
    deleteEmojiBeforeCaret(ref.current);
    target.focus({ preventScroll: true });
  };
  return { chosen, insertEmoji, handleKeyDown };
}

/**
 * A click outside the composer closes the picker, but not one in a dialog: those stand beside the app in the document.
 * This must not happen earlier, when the button goes down: the messages would move away under the pointer, and the click
 * would miss its target.
 */
function useOutsidePress({ ref }: TextField, onPress: () => void): void {
  const press = useEffectEvent(onPress);
  useEffect(() => {
    if (!matchMedia('(pointer: fine)').matches) return;
    const composer = ref.current?.closest('footer');
    const app = composer?.closest<HTMLElement>('.app-root');
    const handleClick = ({ target }: MouseEvent) => {
      if (target instanceof Node && !composer?.contains(target)) press();
    };
    app?.addEventListener('click', handleClick, { capture: true });
    return () => app?.removeEventListener('click', handleClick, { capture: true });
  }, [ref]);
}

/** On a phone, the user can move the cursor without opening the keyboard. So the picker stays in place. */
function useFieldWithoutKeyboard({ ref }: TextField): void {
  useEffect(() => {
    const editor = ref.current;
    if (!editor || !matchMedia('(pointer: coarse)').matches) return;
    editor.inputMode = 'none';
    editor.enterKeyHint = 'send';
    return () => {
      editor.removeAttribute('inputmode');
      editor.removeAttribute('enterkeyhint');
    };
  }, [ref]);
}
