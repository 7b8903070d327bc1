import { useMemo, useState } from 'react';
import type { Chat } from '../../core/records/chat';

export interface ChatSelection {
  /** The ids in the order in which the chats were selected. */
  ids: readonly string[];
  isOn: boolean;
  start: (chatId: string) => void;
  toggle: (chatId: string) => void;
  clear: () => void;
}

/**
 * The chats selected for a common action. Selecting the first chat starts the mode, and deselecting the last one ends
 * it.
 */
export function useChatSelection(chats: readonly Chat[]): ChatSelection {
  const [picked, setPicked] = useState<readonly string[]>([]);
  // Selected chats can disappear from the list.
  const ids = useMemo(() => {
    if (picked.length === 0) return picked;
    const listed = new Set(chats.map(({ id }) => id));
    return picked.filter((id) => listed.has(id));
  }, [picked, chats]);

  return {
    ids,
    isOn: ids.length > 0,
    start: (chatId) => setPicked([chatId]),
    toggle: (chatId) => setPicked(ids.includes(chatId) ? ids.filter((id) => id !== chatId) : [...ids, chatId]),
    clear: () => setPicked([]),
  };
}
