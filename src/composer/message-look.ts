/**
 * How the text and the files that wait at each place will look in the chat. It belongs to them, so it also stays while the
 * composer is closed.
 */

import { create } from 'zustand';
import { entryOf } from '../core/text/values';

interface MessageLook {
  /** Whether pictures and videos are shown one at a time and not side by side. */
  isSlider?: boolean;
  /** The last link that was added to the text decides about the preview of the whole message. */
  isLinkPreviewOff?: boolean;
}

const useLooks = create<Readonly<Record<string, MessageLook>>>()(() => ({}));
const USUAL: MessageLook = {};

export const useMessageLook = (placeId: string): MessageLook => useLooks((looks) => entryOf(looks, placeId) ?? USUAL);

export const changeMessageLook = (placeId: string, change: MessageLook): void =>
  useLooks.setState((looks) => ({ [placeId]: { ...entryOf(looks, placeId), ...change } }));

/** Called when a placeholder has become a real chat. */
export const moveMessageLook = (placeholderId: string, chatId: string): void =>
  useLooks.setState((looks) => ({ [chatId]: entryOf(looks, placeholderId) ?? USUAL, [placeholderId]: USUAL }));
