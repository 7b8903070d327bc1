import { useEffect, useEffectEvent } from 'react';
import { hasBackHandler } from '../platform/back-handlers';
import { useStickerPackRequestStore } from '../stickers/pack-request';
import { MessagePicker } from '../stickers/picker/MessagePicker';
import type { Sticker } from '../stickers/sticker-urls';
import { useBackHandler } from '../ui/hooks/use-back-handler';
import { useEscapeKey } from '../ui/hooks/use-escape-key';
import type { ComposerTools } from './attachments';
import { useComposerMode } from './composer-modes';
import { replaceText, selectedRange } from './editor-text';
import { sendSticker } from './special-messages';
import { keyboardHeight } from './use-composer-picker';
import type { TextField } from './use-text-field';

/** The picker at work: emojis go where the caret was left, stickers go out. */
export function ComposerPicker({ onClose, ...tools }: ComposerTools & { onClose: () => void }) {
  const { field, chat, setMode } = tools;
  const request = useStickerPackRequestStore(({ stickerPackRequest }) => stickerPackRequest);
  const mode = useComposerMode(chat.id) === 'stickers' ? 'stickers' : 'emoji';
  useEffect(() => () => useStickerPackRequestStore.getState().clearStickerPackRequest(), []);
  // What had the focus in here is gone. On a phone the keyboard would come up.
  const closeToType = () => {
    onClose();
    if (matchMedia('(pointer: fine)').matches) field.ref.current?.focus({ preventScroll: true });
  };
  useBackHandler(onClose, { layer: 'pane' });
  useEscapeKey(() => (hasBackHandler() ? false : closeToType()), { capture: true });
  useOutsidePress(field, onClose);
  useFieldWithoutKeyboard(field);

  const handleEmoji = (emoji: string) => {
    const editor = field.ref.current;
    if (editor) replaceText(editor, selectedRange(editor), emoji);
  };
  const handleSticker = (sticker: Sticker) => {
    closeToType();
    sendSticker(tools, sticker);
  };
  return (
    <MessagePicker
      key={request?.requestId}
      mode={mode}
      onMode={setMode}
      onClose={closeToType}
      onInsertEmoji={handleEmoji}
      onSendSticker={handleSticker}
      keyboardHeight={keyboardHeight()}
      initialStickerPackId={request?.packId}
    />
  );
}

/** A mouse that goes on elsewhere closes the picker; the composer itself is not elsewhere. */
function useOutsidePress({ ref }: TextField, onPress: () => void): void {
  const press = useEffectEvent(onPress);
  useEffect(() => {
    if (!matchMedia('(pointer: fine)').matches) return;
    const composer = ref.current?.closest('footer');
    const handlePointerDown = ({ target }: PointerEvent) => {
      if (target instanceof Node && !composer?.contains(target)) press();
    };
    document.addEventListener('pointerdown', handlePointerDown);
    return () => document.removeEventListener('pointerdown', handlePointerDown);
  }, [ref]);
}

/** On a phone the caret can be placed while the picker stays where it is. */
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
