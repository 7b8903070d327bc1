import { useState } from 'react';
import type { Chat } from '../core/records/chat';
import { compareChatListEntries } from '../core/records/chat-order';
import { useChatStore } from '../core/stores/chat-store';

/**
 * The chats to choose from, in the order that the chat list had first. In the list they move up with every message, and
 * the next press would send something to the wrong one. Chats that come later are added at the end.
 */
export function useSteadyChats() {
  const current = useChatStore((state) => state.chats);
  const [ids, setIds] = useState<readonly string[]>([]);
  const known = new Set(ids);
  const news = current.filter(({ id }) => !known.has(id)).sort(compareChatListEntries);
  if (news.length > 0) setIds([...ids, ...news.map(({ id }) => id)]);

  const byId = new Map(current.map((chat) => [chat.id, chat]));
  const chats: Chat[] = ids.flatMap((id) => byId.get(id) ?? []);
  /** When a placeholder becomes a real chat, the new chat takes its place in the list. */
  const follow = (id: string, newId: string) =>
    setIds((listed) => listed.filter((one) => one !== newId || one === id).map((one) => (one === id ? newId : one)));
  return { chats, follow };
}
