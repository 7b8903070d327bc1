/**
 * What the composer of a chat is busy with. This belongs to the chat and not to the component on screen: with its first
 * message a chat gets another id and a new composer, which goes on where the one before was.
 */

import { create } from 'zustand';

/** Beside the text there is never more than one such thing: a picker, a recording, or a screen that makes a message. */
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

/** Chats that are not listed take text. */
const useComposerModes = create<Readonly<Record<string, ComposerMode>>>()(() => ({}));

export const useComposerMode = (chatId: string): ComposerMode => useComposerModes((modes) => modes[chatId] ?? 'text');

export function setComposerMode(chatId: string, mode: ComposerMode): void {
  const { [chatId]: _old, ...others } = useComposerModes.getState();
  useComposerModes.setState(mode === 'text' ? others : { ...others, [chatId]: mode }, true);
}

/** A placeholder has become a real chat. */
export function moveComposerMode(placeholderId: string, chatId: string): void {
  const mode = useComposerModes.getState()[placeholderId];
  if (!mode) return;
  setComposerMode(placeholderId, 'text');
  setComposerMode(chatId, mode);
}

export const forgetComposerModes = (): void => useComposerModes.setState({}, true);
