import { useLayoutEffect } from 'react';
import { useComposerMode } from '../composer/composer-modes';
import { findCreated, showRealChat } from '../composer/sending/real-chat';
import { isPlaceholderId } from '../core/records/chat-id';
import { useChatStore } from '../core/stores/chat-store';
import { useIsCovered } from '../ui/layers/covers';

/**
 * Leads from an open placeholder to its real chat: the other person may write first, or the user on another device. A text and a
 * voice message go on there. A dialog would close, and covers the messages anyway.
 */
export function useRealChat(chatId: string): void {
  const created = useChatStore(({ chats }) => (isPlaceholderId(chatId) ? findCreated(chats, chatId) : undefined));
  const isCovered = useIsCovered();
  const canMove = useComposerMode(chatId) === 'voice' || !isCovered;
  useLayoutEffect(() => {
    if (created && canMove) showRealChat(chatId, created);
  }, [chatId, created, canMove]);
}
