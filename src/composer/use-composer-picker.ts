/** Opens the picker for emoji and stickers below the text. On a phone, it takes the place of the keyboard. */

import { useEffect, useEffectEvent } from 'react';
import { onAppEvent } from '../core/events';
import { hideNativeKeyboard } from '../platform/browser/app-state';
import { runWhenIdle } from '../platform/browser/idle';
import { useStickerPackRequestStore } from '../stickers/pack-request';
import type { ComposerTools } from './attachments';
import { LateComposerPicker } from './ComposerModeView';

export type PickerMode = 'emoji' | 'stickers';

const RETURN_MS = 50;
const MIN_KEYBOARD = 100;

let lastKeyboardHeight = 350;

export const keyboardHeight = (): number => lastKeyboardHeight;

export function rememberKeyboardHeight(): void {
  onAppEvent('chat-keyboard', ({ height }) => {
    if (height > MIN_KEYBOARD) lastKeyboardHeight = height;
  });
}

export function openPicker({ field, setMode }: ComposerTools, mode: PickerMode): void {
  if (matchMedia('(pointer: coarse)').matches) {
    field.ref.current?.blur();
    hideNativeKeyboard();
  }
  setMode(mode);
}

export function returnToKeyboard({ field, setMode }: ComposerTools): void {
  setMode('text');
  // The field accepts a keyboard again only after this time.
  setTimeout(() => field.ref.current?.focus({ preventScroll: true }), RETURN_MS);
}

/** Loads the picker's code in advance. Also opens the pack of a sticker that the user has pressed in the chat. */
export function useComposerPicker(tools: ComposerTools): void {
  const open = useEffectEvent(() => openPicker(tools, 'stickers'));
  useEffect(() => {
    runWhenIdle(() => void LateComposerPicker.preload(), 5000, 1200);
    // This request is from before the composer was open.
    useStickerPackRequestStore.getState().clearStickerPackRequest();
    return useStickerPackRequestStore.subscribe(({ stickerPackRequest }) => {
      if (stickerPackRequest) open();
    });
  }, []);
}
