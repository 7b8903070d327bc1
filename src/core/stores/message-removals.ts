/**
 * Remembers which messages are deleted or being deleted. A page of messages may be older than the deletion, and must
 * not bring them back. The chat store itself hides them, many at once.
 */

import type { Message } from '../records/message';
import { REMOVED } from './chat-changes';
import { createRecordChanges } from './record-changes';

const removals = createRecordChanges<Message>(() => ({ read: () => undefined, show: () => undefined }));

/** Keeps messages away while their deletion is under way. When `send` fails, they may be shown again. */
export const removeWhile = <Reply>(
  messages: readonly Message[],
  send: () => Promise<Reply>,
): Promise<Reply | undefined> =>
  removals.make(
    messages.map(({ id }) => id),
    REMOVED,
    send,
  );

export const noteRemoved = (messageId: string): void => removals.confirm(messageId, REMOVED);

/** Call this when the service has refused a deletion. Pages that were asked for before it may show the message again. */
export const noteKept = (message: Message): void => removals.confirm(message.id, { change: () => message });

/** The messages of a page without those whose deletion is under way. */
export const withoutRemoved = (messages: Message[]): Message[] =>
  messages.filter((message) => removals.over(message.id, message));

/** The messages of a page without those that were deleted after it was asked for. */
export const withoutRemovedSince = (askedAt: number, messages: Message[]): Message[] =>
  messages.filter((message) => removals.since(message.id, askedAt, message));
