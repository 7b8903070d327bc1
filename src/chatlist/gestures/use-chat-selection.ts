import { useMemo, useState } from 'react';
import type { Chat } from '../../core/records/chat';

export interface ChatSelection {
  /** In the order in which they were picked. */
  ids: readonly string[];
  isOn: boolean;
  start: (chatId: string) => void;
  toggle: (chatId: string) => void;
  clear: () => void;
}

/** The chats picked for an action on all of them. The mode begins with the first one and ends with the last. */
export function useChatSelection(chats: readonly Chat[]): ChatSelection {
  const [picked, setPicked] = useState<readonly string[]>([]);
  // Chats can leave the list while they are picked.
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
