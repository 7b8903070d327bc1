/**
 * Remembers what has changed in messages and which are deleted or being deleted. A page of messages may be older than
 * that, and must not undo it. The chat store itself notes the changes and hides the deleted messages.
 */

import type { Message } from '../records/message';
import { isNumericId } from '../text/ids';
import { REMOVED } from './chat-changes';
import { createRecordChanges } from './record-changes';

const changes = createRecordChanges<Message>(() => ({ read: () => undefined, show: () => undefined }));

/** Keeps messages away while their deletion is under way. When `send` fails, they may be shown again. */
export const removeWhile = <Reply>(
  messages: readonly Message[],
  send: () => Promise<Reply>,
): Promise<Reply | undefined> =>
  changes.make(
    messages.map(({ id }) => id),
    REMOVED,
    send,
  );

/** Keeps a change on screen while the service still has to accept it. Pages and events may lack it until then. */
export const changeWhile = <Reply>(
  messageId: string,
  change: (message: Message) => Partial<Message>,
  send: () => Promise<Reply>,
): Promise<Reply | undefined> =>
  changes.make([messageId], { change: (message) => message && { ...message, ...change(message) } }, send);

export const noteRemoved = (messageId: string): void => changes.confirm(messageId, REMOVED);

/** Call this when the service has refused a deletion. Pages that were asked for before it may show the message again. */
export const noteKept = (message: Message): void => changes.confirm(message.id, { change: () => message });

/** Notes new values of some fields, such as votes or reactions. */
export function notePatched(messageId: string, fields: Partial<Message>): void {
  if (isNumericId(messageId)) changes.note(messageId, (message) => message && { ...message, ...fields });
}

/**
 * Notes the service's new copy of a message, but not its status, which has rules of its own. The copy of a message that
 * was never edited brings only new marks: the sender's device may know its text and files better.
 */
export function noteEdited({ status: _status, ...edited }: Message): void {
  const { reactions, poll, messageStatuses, important, importantAt } = edited;
  notePatched(edited.id, edited.editedAt ? edited : { reactions, poll, messageStatuses, important, importantAt });
}

/** The messages with the changes under way, and without those that are being deleted. */
export const withChangesUnderWay = (messages: readonly Message[]): Message[] =>
  messages.flatMap((message) => changes.over(message.id, message) ?? []);

/** The messages of a page, with everything that has changed in them after it was asked for. */
export const withChangesSince = (askedAt: number, messages: readonly Message[]): Message[] =>
  messages.flatMap((message) => changes.since(message.id, askedAt, message) ?? []);
