import type { Chat } from '../records/chat';
import { withoutMessages } from '../stores/chat-merge';
import { hasFieldsOf } from '../text/same-data';

interface SavedChat {
  /** The record as it was saved. A changed chat is a new object. */
  chat: Chat;
  order: number;
}

interface ChatListChanges {
  changed: SavedChat[];
  /** Chats that changed only their place in the list. */
  moved: SavedChat[];
  removedIds: string[];
}

/** The service sends all chats again, and loaded messages make a new record too. Few of them have anything to save. */
const isSavedAlike = (saved: Chat, chat: Chat): boolean =>
  saved === chat || hasFieldsOf(withoutMessages(saved), withoutMessages(chat));

/** Remembers which list of an account the cache holds, so that a save writes only the changes. */
export class SavedChatList {
  private readonly saved = new Map<string, SavedChat>();

  constructor(
    readonly account: string,
    chats: readonly Chat[] = [],
  ) {
    for (const [order, chat] of chats.entries()) this.saved.set(chat.id, { chat, order });
  }

  get size(): number {
    return this.saved.size;
  }

  compare(chats: readonly Chat[]): ChatListChanges {
    const changes: ChatListChanges = { changed: [], moved: [], removedIds: [] };
    const ids = new Set<string>();
    for (const [order, chat] of chats.entries()) {
      ids.add(chat.id);
      const known = this.saved.get(chat.id);
      if (!known || !isSavedAlike(known.chat, chat)) changes.changed.push({ chat, order });
      else if (known.order !== order) changes.moved.push({ chat, order });
    }
    for (const id of this.saved.keys()) if (!ids.has(id)) changes.removedIds.push(id);
    return changes;
  }
}
