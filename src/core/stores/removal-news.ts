/**
 * Tells which messages were deleted, for parts that go on with a message after its chat has closed, such as the player.
 * Messages that were only unloaded are not told.
 */

export interface Removal {
  chatId: string;
  /** Missing when all messages of the chat are gone. */
  messageIds?: readonly string[];
}

type Listener = (removal: Removal) => void;

const listeners = new Set<Listener>();

/** Returns a function that stops it. */
export function onMessagesRemoved(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function tellMessagesRemoved(removal: Removal): void {
  for (const listener of listeners) listener(removal);
}
