import { useState } from 'react';
import type { Chat } from '../core/records/chat';
import { lastingIdOf, peerChatId } from '../core/records/chat-id';
import { compareChatListEntries } from '../core/records/chat-order';
import { SAVED_PLACEHOLDER } from '../core/records/saved-placeholder';
import { useChatStore } from '../core/stores/chat-store';

/**
 * The chats to choose from, in the order that the chat list had first. In the list they move up with every message, and
 * the next press would send something to the wrong one. Chats that come later are added at the end, but a new chat takes
 * the place of its placeholder.
 */
export function useSteadyChats() {
  const stored = useChatStore((state) => state.chats);
  // The saved messages have no chat before their first use.
  const current = stored.some(({ saved }) => saved) ? stored : [...stored, SAVED_PLACEHOLDER];
  const [ids, setIds] = useState<readonly string[]>([]);
  const byId = new Map(current.map((chat) => [lastingIdOf(chat), chat]));
  const known = new Set(ids);
  const news = [...byId].filter(([id]) => !known.has(id)).sort(([, a], [, b]) => compareChatListEntries(a, b));
  if (news.length > 0) setIds([...ids, ...news.map(([id]) => id)]);
  const chats: Chat[] = ids.flatMap((id) => byId.get(id) ?? []);
  return { chats, sharedNames: findSharedNames(chats) };
}

/** The names that several people or groups have. The secret chat with a person is no namesake of the ordinary one. */
function findSharedNames(chats: readonly Chat[]): ReadonlySet<string> {
  const owners = new Map<string, string>();
  const shared = new Set<string>();
  for (const { id, name, peerId } of chats) {
    const owner = peerId ? peerChatId(peerId) : id;
    if ((owners.get(name) ?? owner) !== owner) shared.add(name);
    owners.set(name, owner);
  }
  return shared;
}
