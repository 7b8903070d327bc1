/**
 * The present mode of each chat's composer. It belongs to the chat and not to the component: the first message gives a
 * chat another id and a new composer, which continues in the same mode.
 */

import { create } from 'zustand';
import { entryOf } from '../core/text/values';

/** Only one mode is active at a time: the text alone, a picker, a recording, or a screen that creates a message. */
export type ComposerMode =
  | 'text'
  | 'emoji'
  | 'stickers'
  | 'voice'
  | 'round'
  | 'attach'
  | 'camera'
  | 'poll'
  | 'location'
  | 'contact';

/** In these modes, a row of buttons replaces the text. */
export const isRecordingMode = (mode: ComposerMode): boolean => mode === 'voice' || mode === 'round';

/** Chats that are missing here are in the mode "text". */
const useComposerModes = create<Readonly<Record<string, ComposerMode>>>()(() => ({}));

export const useComposerMode = (chatId: string): ComposerMode =>
  useComposerModes((modes) => entryOf(modes, chatId) ?? 'text');

export const composerModeOf = (chatId: string): ComposerMode => entryOf(useComposerModes.getState(), chatId) ?? 'text';

export function setComposerMode(chatId: string, mode: ComposerMode): void {
  const { [chatId]: _old, ...others } = useComposerModes.getState();
  useComposerModes.setState(mode === 'text' ? others : { ...others, [chatId]: mode }, true);
}

/** Called when a placeholder has become a real chat. */
export function moveComposerMode(placeholderId: string, chatId: string): void {
  const mode = entryOf(useComposerModes.getState(), placeholderId);
  if (!mode) return;
  setComposerMode(placeholderId, 'text');
  setComposerMode(chatId, mode);
}
