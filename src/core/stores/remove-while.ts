import type { Chat } from '../records/chat';
import type { Message } from '../records/message';
import { moment } from '../moment';
import { findChat, messageChanges, patchChat, useChatStore } from './chat-store';
import { REMOVED } from './record-changes';

/** Resolve when the service has decided. By message id. */
const removals = new Map<string, Promise<void>>();

/** Whether the user is deleting the message on this device. */
export const isRemovedHere = (messageId: string): boolean => removals.has(messageId);

/** Resolves when a message that the user is deleting is gone for good, or back in its chat. */
export const afterRemoval = async (messageId: string): Promise<void> => removals.get(messageId);

/**
 * Removes messages at once, while the service still has to delete them. Those that it keeps return with their pins: all of
 * them if it refuses, and else those whose ids `keptIn` finds in its answer.
 */
export async function removeWhile<Reply>(
  chatId: string,
  messages: readonly Message[],
  send: () => Promise<Reply>,
  keptIn: (reply: Reply) => ReadonlySet<string> = () => new Set(),
): Promise<Reply> {
  const pins = findChat(chatId)?.pinnedMessages ?? [];
  const ids = messages.map(({ id }) => id);
  // The user's other changes to them may still be refused.
  const before = messages.map((message) => messageChanges.accepted(message.id) ?? message);
  let end = () => {};
  const removal = new Promise<void>((resolve) => (end = resolve));
  for (const id of ids) removals.set(id, removal);
  useChatStore.getState().removeMessages(chatId, ids);
  const removedAt = moment();
  let kept = before;

  /** What others have changed meanwhile holds, above all their deletions. */
  const upToDate = (message: Message) => messageChanges.since(message.id, removedAt, message) ?? [];

  try {
    return await messageChanges.make(ids, REMOVED, async () => {
      const reply = await send();
      const keptIds = keptIn(reply);
      kept = before.filter(({ id }) => keptIds.has(id)).flatMap(upToDate);
      return reply;
    });
  } catch (error) {
    kept = before.flatMap(upToDate);
    throw error;
  } finally {
    for (const id of ids) removals.delete(id);
    bringBack(chatId, kept, pins);
    end();
  }
}

function bringBack(chatId: string, kept: readonly Message[], pins: NonNullable<Chat['pinnedMessages']>): void {
  // Pages that were requested earlier may show these messages again.
  for (const message of kept) messageChanges.note(message.id, () => message);
  const chat = kept.length > 0 && findChat(chatId);
  if (!chat) return;
  useChatStore.getState().mergeMessages(chatId, [...kept]);
  const lostPins = pins.filter((pin) => kept.some(({ id }) => id === pin.id));
  if (lostPins.length === 0) return;
  const present = chat.pinnedMessages ?? [];
  const isShown = ({ id }: { id: string }) => [...lostPins, ...present].some((pin) => pin.id === id);
  const isNew = ({ id }: { id: string }) => !pins.some((pin) => pin.id === id);
  patchChat(chatId, { pinnedMessages: [...present.filter(isNew), ...pins.filter(isShown)] });
}
