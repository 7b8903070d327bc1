import { useLayoutEffect } from 'react';
import { type ComposerMode, useComposerMode } from '../composer/composer-modes';
import { findCreated, showRealChat } from '../composer/sending/real-chat';
import { isPlaceholderId } from '../core/records/chat-id';
import { useChatStore } from '../core/stores/chat-store';

/** What goes on in the composer of the real chat. Anything else would begin anew there, and covers the messages anyway. */
const MOVABLE = new Set<ComposerMode>(['text', 'emoji', 'stickers', 'voice']);

/** Leads from an open placeholder to its real chat: the other person may write first, or the user on another device. */
export function useRealChat(chatId: string): void {
  const created = useChatStore(({ chats }) => (isPlaceholderId(chatId) ? findCreated(chats, chatId) : undefined));
  const canMove = MOVABLE.has(useComposerMode(chatId));
  useLayoutEffect(() => {
    if (created && canMove) showRealChat(chatId, created);
  }, [chatId, created, canMove]);
}
