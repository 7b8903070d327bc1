/**
 * Marks of messages that the user has cancelled, for all pages of this device. A mark stays until the service has no
 * such message and the device no copy of it.
 */

import type { DeleteScope } from '../../core/api/message-deletion';
import type { Message } from '../../core/records/message';
import { asRecord } from '../../core/text/values';
import { localKeys, readLocalJson, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';

/** What tells where a scheduled message is once it was sent. */
export type ScheduledMessage = Pick<Message, 'id' | 'clientId' | 'parentMessageId'>;

/** Says where the message can be found on the service. The text is no part of it. */
export interface CancelledMessage {
  clientId: string;
  /** Known if the service had the message before. */
  messageId?: string;
  /** Only if the service had the message before, and had not sent it yet. */
  scheduled?: ScheduledMessage;
  chatId: string;
  myId: string | null;
  cancelledAt: number;
  /** Whether it disappears for everybody. */
  scope: DeleteScope;
  isScheduled: boolean;
  writtenAfterId?: string;
  parentMessageId?: string;
}

const KEY_START = 'chat:outbox-cancelled:';

/** For a page without a working storage. */
const cancelledHere = new Set<string>();

export function noteCancelled(message: CancelledMessage): void {
  cancelledHere.add(message.clientId);
  storeLocalValue(KEY_START + message.clientId, JSON.stringify(message));
}

export const isOutboxDiscarded = (clientId: string): boolean =>
  cancelledHere.has(clientId) || readLocalValue(KEY_START + clientId) !== null;

export const forgetCancelled = (clientId: string): boolean => storeLocalValue(KEY_START + clientId, null);

/** The marks that were left when a page was closed. */
export const listCancelled = (userId: string | null): CancelledMessage[] =>
  localKeys(KEY_START)
    .map((key) => asRecord(readLocalJson(key)) as unknown as CancelledMessage)
    .filter(({ clientId, myId }) => Boolean(clientId) && myId === userId);
