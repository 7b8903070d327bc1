import { useEffect } from 'react';
import { placeholderOf } from '../core/records/chat-id';
import { findChat, useChatStore } from '../core/stores/chat-store';
import { replaceText } from './editor-text';
import { isOwnKey, isWriting } from './use-composer-focus';
import type { TextField } from './use-text-field';

/** The words for a chat that is not drawn yet. */
let ahead = { chatId: '', text: '' };

/**
 * When the user opens another chat, this one stays until the other can be drawn. On a slow device, the first words would
 * reach the wrong person. So they wait for their chat.
 */
export function useKeysAhead({ ref }: TextField, chatId: string): void {
  useEffect(() => {
    const { text } = ahead;
    const isMine = ahead.chatId === chatId;
    ahead = { chatId: '', text: '' };
    const field = ref.current;
    if (isMine && text && field) replaceText(field, { from: field.value.length, to: field.value.length }, text);

    const handleKeyDown = (event: KeyboardEvent) => {
      const openedId = openedInstead(chatId);
      if (openedId === null || !(event.target === ref.current || isOwnKey(event))) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (ahead.chatId !== openedId) ahead = { chatId: openedId, text: '' };
      if (isWriting(event) && event.key.length === 1 && !event.ctrlKey && !event.metaKey) ahead.text += event.key;
    };
    window.addEventListener('keydown', handleKeyDown, true);
    return () => window.removeEventListener('keydown', handleKeyDown, true);
  }, [ref, chatId]);
}

/** The chat that the user has opened in place of this one, if any. The first message only gives a chat another id. */
function openedInstead(chatId: string): string | null {
  const { activeChatId } = useChatStore.getState();
  if (activeChatId === null || activeChatId === chatId) return null;
  const opened = findChat(activeChatId);
  return opened && placeholderOf(opened) === chatId ? null : activeChatId;
}
