/** What the user can do with an own message that the service does not have yet. */

import type { Message } from '../core/records/message';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useChatStore } from '../core/stores/chat-store';
import {
  discardOutboxMessage,
  findOutboxEntry,
  isCurrentUserRecord,
  type OutboxEntry,
  persistOutboxRecord,
} from './sending/outbox';
import { resendOutboxMessage } from './sending/outbox-retry';

/** Sends a failed message once more; false when that fails too. */
export async function retryUnsentMessage(chatId: string, message: Message): Promise<boolean> {
  const entry = findOutboxEntry(message.clientId ?? message.id) ?? entryOfMessage(chatId, message);
  if (!isCurrentUserRecord(entry)) return false;
  void persistOutboxRecord(entry);
  return resendOutboxMessage(entry, { toastOnError: true });
}

/** Gives up a message that is being sent or has failed. */
export function cancelUnsentMessage(chatId: string, { id, clientId }: Message): void {
  discardOutboxMessage(clientId ?? id);
  useChatStore.getState().removeMessage(chatId, id);
}

/** The outbox may have been emptied while the message stayed in the chat. */
function entryOfMessage(chatId: string, message: Message): OutboxEntry {
  const { id, text, attachments = [], replyTo, topicId, parentMessageId, durationSec, rawTime } = message;
  return {
    clientId: id,
    chatId,
    writtenAt: rawTime,
    text,
    attachments: attachments.map((file) => ({ ...file, meta: file.meta ?? { duration: durationSec } })),
    replyToId: replyTo?.id,
    useGroup: attachments.length > 1,
    myId: getSignedInUserId(),
    opts: {
      topicId: topicId ?? undefined,
      parentMessageId: parentMessageId ?? undefined,
      replyQuote: replyTo?.quote,
    },
  };
}
