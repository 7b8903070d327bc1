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
export function useChatSelection(listed: readonly Chat[]): ChatSelection {
  const [picked, setPicked] = useState<readonly string[]>([]);
  // Chats can disappear from the list, and another tab shows others. Nobody should act on what is out of sight.
  const ids = useMemo(() => {
    if (picked.length === 0) return picked;
    const listedIds = new Set(listed.map(({ id }) => id));
    return picked.filter((id) => listedIds.has(id));
  }, [picked, listed]);
  if (ids.length < picked.length) setPicked(ids);

  return {
    ids,
    isOn: ids.length > 0,
    start: (chatId) => setPicked([chatId]),
    toggle: (chatId) => setPicked(ids.includes(chatId) ? ids.filter((id) => id !== chatId) : [...ids, chatId]),
    clear: () => setPicked([]),
  };
}
